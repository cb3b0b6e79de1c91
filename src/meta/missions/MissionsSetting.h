#pragma once

#include <span>

#include "core/types/MissionType.h"
#include "framework/settings/JsonSetting.h"
#include "framework/settings/SettingCollections.h"

namespace Quorvel {

struct SingleMissionSetting : Setting<> {
  Setting<int> MissionType{this, Sync::Yes, "id", -1};
  Setting<int> LastSeenValue{this, Sync::Yes, "lastSeenValue"};  // shown last, at most the target
  Setting<int> CurrentValue{this, Sync::Yes, "currentValue"};    // goes on beyond the target
  Setting<bool> IsGolden{this, Sync::Yes, "isGold"};
  Setting<int> Target{this, Sync::Yes, "target", -1};

  bool IsOf(::Quorvel::MissionType type) const { return MissionType.Value() == static_cast<int>(type); }
  bool IsSeenCompleted() const { return LastSeenValue.Value() >= Target.Value(); }
};

// The player's daily missions. Levels and clubs report to them; what the player sees of it is counted when he
// sees it. All of it begins anew with each day.
struct MissionsSetting : Setting<> {
  using Setting::Setting;
  static constexpr int ActiveCount = 3;  // under the keys "0", "1" and "2"

  Setting<int> CurrentlyCompleted{this, Sync::Yes, "completedCount"};
  Setting<int> ManualChangesCount{this, Sync::Yes, "manualChangesCount"};
  // So many bring the next pack; 0 when not set yet.
  Setting<int> CurrentTarget{this, Sync::Yes, "targetCount"};
  Setting<bool> GotAllRewardsToday{this, Sync::Yes, "finishedRewardsToday"};
  SettingsDict<SingleMissionSetting> ActiveMissions{this, Sync::Yes, "activeMissions"};
  Setting<bool> FinishedAllMissionsToday{this, Sync::Yes, "finishedAllMissionsToday"};
  // Types that were dealt already, none twice.
  JsonSetting<std::vector<int>> ChangedMissions{this, Sync::Yes, "changedMissions"};

  int Round() const { return CurrentlyCompleted.Value() / ActiveCount + 1; }
  bool HasNewCompletedMission() const;  // that the player hasn't seen
  void NextDayHasCome() { Reset(); }
  void ResetChangedMission() { ChangedMissions.Reset(); }

  // What happened in the game, for the player's own missions.
  static void Update(::Quorvel::MissionType type, int amount);
  static void UpdateOnLevelLost();
  static std::string ResetTime();  // the time left until they begin anew, for reports
};

}  // namespace Quorvel
