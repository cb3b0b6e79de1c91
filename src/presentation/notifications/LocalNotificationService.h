#pragma once

#include <vector>

#include "presentation/notifications/LocalNotification.h"

namespace Quorvel {

// The device's own messages. Phones get a service of their own with their port.
class LocalNotificationServiceBase {
 public:
  virtual ~LocalNotificationServiceBase() = default;
  virtual void Schedule(LocalNotification& notification) = 0;  // gives it its id
  virtual void Cancel(const LocalNotification& notification) = 0;
  virtual void CancelAll() = 0;  // what is to come
  virtual void ClearAll() = 0;   // what is shown
  virtual void ClearBadgeNumber() = 0;
  // The message whose tap brought the game to the front this time; none when the player came by himself.
  virtual std::optional<LocalNotification> OpenedFrom() const { return {}; }

 protected:
  int GetNewNotificationId() { return ++lastNotificationId_; }

 private:
  int lastNotificationId_ = 0;
};

// For desktops: shows nothing, but keeps the list of what a phone would show.
class LocalNotificationServiceDesktop final : public LocalNotificationServiceBase {
 public:
  void Schedule(LocalNotification& notification) override {
    notification.NotificationId = GetNewNotificationId();
    scheduled_.push_back(notification);
  }
  void Cancel(const LocalNotification& notification) override {
    std::erase_if(scheduled_, [&](const LocalNotification& scheduled) {
      return scheduled.NotificationId == notification.NotificationId;
    });
  }
  void CancelAll() override { scheduled_.clear(); }
  void ClearAll() override {}
  void ClearBadgeNumber() override {}
  const std::vector<LocalNotification>& Scheduled() const { return scheduled_; }

 private:
  std::vector<LocalNotification> scheduled_;
};

}  // namespace Quorvel
