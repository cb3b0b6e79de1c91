#pragma once

#include "engine/scene/Component.h"

namespace Quorvel {

// Reports what the system does to the game: warnings that memory runs out, exceptions that nobody caught.
class AnalyticsNativeEventCatcher : public Component {
  COMPONENT_BODY(AnalyticsNativeEventCatcher)
 protected:
  void OnWake() override;

 private:
  Subscription lowMemory_;
};

}  // namespace Quorvel
