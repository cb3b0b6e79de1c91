#pragma once

#include "engine/scene/Component.h"

namespace Quorvel {

// Reports what the system does to the game: the message that brought it to the front, warnings that memory
// runs out, exceptions that nobody caught.
class AnalyticsNativeEventCatcher : public Component {
  COMPONENT_BODY(AnalyticsNativeEventCatcher)
 protected:
  void OnWake() override;
  void OnStart() override { StartRoutine(WaitForMenu()); }
  void OnFocus(bool hasFocus) override;

 private:
  Routine WaitForMenu();
  void CheckNotification(bool isOnLaunch);

  Subscription lowMemory_;
  bool hasStarted_ = false;
};

}  // namespace Quorvel
