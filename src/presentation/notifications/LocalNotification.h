#pragma once

#include <chrono>
#include <optional>
#include <string>

#include "core/DateTime.h"
#include "core/types/PopupLink.h"

namespace Quorvel {

// One message that the device shows while the game is closed.
struct LocalNotification {
  static constexpr std::string_view DefaultNotificationIconIdentifier = "notification_icon_large";
  static constexpr std::string_view DefaultSmallNotificationIconIdentifier = "notification_icon_small";

  std::string Title, Message;
  std::string LaunchImage, SmallLaunchImage;  // blank ones are the default icons
  int ApplicationIconBadgeNumber = 0;         // set when it is scheduled, as is the id
  int NotificationId = 0;
  DateTime FireDate;
  std::optional<TimeSpan> RepeatInterval;
  PopupLink NotificationPopupLink = PopupLink::None;
  std::string RewardKey;  // whoever comes back after it gets what the configuration has under this key
  std::string Payload;    // what a sender adds for analytics, as JSON; mostly empty
  bool ClearOnNewSession = true;
};

}  // namespace Quorvel
