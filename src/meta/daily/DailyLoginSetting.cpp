#include "meta/daily/DailyLoginSetting.h"

#include "framework/settings/SettingPart.h"

namespace Quorvel {

SETTING_PART(DailyLoginSetting)

TimeSpan DailyLoginSetting::TimeUntilReset() const {
  return ToUtc(FromTicks<LocalDateTime>(Timestamp.Value())) - UtcNow();
}

LocalDateTime DailyLoginSetting::LastClaimed() const {
  return std::max(ToLocalTime(FromTicks(LastClaimedTimestamp.Value())),
                  FromTicks<LocalDateTime>(LastClaimedLocally.Value()));
}

}  // namespace Quorvel
