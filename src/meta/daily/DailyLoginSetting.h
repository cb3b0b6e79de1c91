#pragma once

#include "framework/settings/Setting.h"

namespace Quorvel {

// How far the player is with the daily reward and its streak of seven days.
struct DailyLoginSetting : Setting<> {
  using Setting::Setting;

  static constexpr int LastStreakDay = 7;

  // Local ticks of the next daily reset, always 03:00 on the device's clock.
  Setting<std::int64_t> Timestamp{this, Sync::Yes, "timestamp"};
  Setting<bool> Claimed{this, Sync::Yes, "claimed", true};  // or none is due
  // Ticks of the server's UTC time.
  Setting<std::int64_t> LastClaimedTimestamp{this, Sync::Yes, "lastClaimedTimestamp", -1};
  Setting<int> StreakClaims{this, Sync::Yes, "streakClaims"};  // 0 to 6: the next claim pays that day
  Setting<int> TotalStreakClaims{this, Sync::Yes, "totalStreakClaims"};  // until a day is missed
  Setting<int> StreakId{this, Sync::Yes, "streakId", -1};
  Setting<int> StreakKeysToCollect{this, Sync::Yes, "streakKeysToCollect"};

  bool NeverClaimedBefore() const { return !LastClaimedTimestamp.IsModified(); }
  bool IsStreakCached() const { return StreakId.IsModified(); }
};

}  // namespace Quorvel
