#pragma once

#include "engine/scene/Component.h"
#include "presentation/notifications/LocalNotificationService.h"

namespace Quorvel {

// Plans the messages of the device each time the player leaves, and takes them back when he returns. Whoever
// has something to say registers a function that makes its notifications anew. Until all services have
// started there are no texts for them: those that were planned before stay.
class LocalNotificationHandler : public Component {
  COMPONENT_BODY(LocalNotificationHandler)
 public:
  using Generator = std::function<std::vector<LocalNotification>()>;

  // The owner is only a name for the functions: deregister them before it ends.
  void RegisterNotificationFuncs(const void* owner, Generator generator);
  void DeregisterAllNotificationForObject(const void* owner);
  void ScheduleAllNotifications();
  void CancelAllNotifications();

  LocalNotificationServiceBase& Service() const { return *notificationService_; }
  void SetService(std::unique_ptr<LocalNotificationServiceBase> service);
  // Everything comes three seconds after leaving.
  bool ScheduleDebugNotifications() const { return scheduleDebugNotifications_; }
  void SetScheduleDebugNotifications(bool isOn) { scheduleDebugNotifications_ = isOn; }

 protected:
  void OnStart() override;
  void OnFocus(bool hasFocus) override;

 private:
  Routine BeginOnceStarted();

  std::unique_ptr<LocalNotificationServiceBase> notificationService_ =
      std::make_unique<LocalNotificationServiceDesktop>();
  std::vector<std::pair<const void*, std::vector<Generator>>> notificationFunctions_;  // in their order
  bool scheduleDebugNotifications_ = false;
  Subscription switchedOff_, documentLoaded_;
};

}  // namespace Quorvel
