#include "presentation/notifications/ConfiguredNotifications.h"

#include "base/Contains.h"
#include "base/Random.h"
#include "base/Records.h"
#include "core/services/Localization.h"

namespace Quorvel {
namespace {

// A text that is missing makes no message.
std::string TextOf(const std::string& term) {
  const std::string text = Translate(term);
  return text == term ? "" : text;
}

struct ConditionWrapper {
  bool isCityLevel = false;
  int minLevel = 0, maxLevel = 0;  // level numbers; 0: no bound

  bool Passes(int level) const {
    return (minLevel == 0 || level >= minLevel) && (maxLevel == 0 || level <= maxLevel);
  }
};

struct NotificationWrapper {
  bool isNextCityLn = false;
  std::optional<ConditionWrapper> condition;
  int priority = 0;  // the smallest goes first
  std::vector<std::string> timerIDs;
  std::string locTextTitleId, locTextMessageId;
};

struct TimerWrapper {
  std::string id;
  double sendAfterHours = 0, sendAfterMinutes = 0, sendAfterSeconds = 0;
};

struct LocalNotificationsWrapper {
  std::vector<NotificationWrapper> notifications;
  std::vector<TimerWrapper> timers;
};

}  // namespace

RECORD(ConditionWrapper, isCityLevel, minLevel, maxLevel)
RECORD(NotificationWrapper, isNextCityLn, condition, priority, timerIDs, locTextTitleId, locTextMessageId)
RECORD(TimerWrapper, id, sendAfterHours, sendAfterMinutes, sendAfterSeconds)
RECORD(LocalNotificationsWrapper, notifications, timers)

std::string CheckConfiguredNotifications(const Json& document) {
  const auto read = FromJson<LocalNotificationsWrapper>(document);
  if (read.notifications.empty() != read.timers.empty()) {
    return "notifications and timers must be both filled or empty/null.";
  }
  const bool haveTimers = std::ranges::none_of(
      read.notifications,
      [](const NotificationWrapper& notification) { return notification.timerIDs.empty(); });
  return haveTimers ? "" : "notifications must have at least 1 timerId.";
}

std::vector<LocalNotification> ConfiguredNotifications(const Json& document, int levelNumber) {
  const auto read = FromJson<LocalNotificationsWrapper>(document);
  std::vector<LocalNotification> made;
  for (const TimerWrapper& timer : read.timers) {
    std::vector<const NotificationWrapper*> candidates;
    for (const NotificationWrapper& notification : read.notifications) {
      const bool fits = Contains(notification.timerIDs, timer.id) &&
                        (!notification.condition || notification.condition->Passes(levelNumber));
      if (!fits) continue;
      if (!candidates.empty() && notification.priority < candidates.front()->priority) candidates.clear();
      if (candidates.empty() || notification.priority == candidates.front()->priority) {
        candidates.push_back(&notification);
      }
    }
    if (candidates.empty()) continue;
    const NotificationWrapper& chosen =
        *candidates[static_cast<std::size_t>(Random::Shared().Next(static_cast<int>(candidates.size())))];
    const double seconds = timer.sendAfterHours * 3600 + timer.sendAfterMinutes * 60 + timer.sendAfterSeconds;
    LocalNotification notification;
    notification.Title = TextOf(chosen.locTextTitleId);
    notification.Message = TextOf(chosen.locTextMessageId);
    notification.FireDate = UtcNow() + std::chrono::duration_cast<TimeSpan>(
                                           std::chrono::duration<double>(std::clamp(seconds, 0.0, 1e9)));
    made.push_back(std::move(notification));
  }
  return made;
}

}  // namespace Quorvel
