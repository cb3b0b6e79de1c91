#pragma once

#include "engine/scene/Component.h"

namespace Quorvel {

// Reports presses of the device's back key that somebody has dealt with. Whoever wants the key itself listens
// to it with a priority: InputSystem::ListenToBack.
class GoogleBackButtonManager : public Component {
  COMPONENT_BODY(GoogleBackButtonManager)
 protected:
  void OnWake() override;

 private:
  Subscription keySubscription_;
};

}  // namespace Quorvel
