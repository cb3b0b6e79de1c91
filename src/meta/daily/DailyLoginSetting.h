#pragma once

#include "core/DateTime.h"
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
  // Local ticks of the last claim, on the clock that the player had then. Older saves don't know it.
  Setting<std::int64_t> LastClaimedLocally{this, Sync::Yes, "lastClaimedLocally", -1};

  bool NeverClaimedBefore() const { return !LastClaimedTimestamp.IsModified(); }
  bool IsStreakCached() const { return StreakId.IsModified(); }
  TimeSpan TimeUntilReset() const;  // as it passes, also in the night in which clocks change
  // By the player's clock now or then, whichever is later: flying west makes no claim a day older.
  LocalDateTime LastClaimed() const;
};

}  // namespace Quorvel
