#pragma once

#include "framework/config/Economy.h"
#include "framework/settings/SettingCollections.h"

// What the player has of each world, and the two factors that make levels cheaper or dearer for a while.
namespace Quorvel {

// The factor of one world. It starts with the first level played there and eases to 1.
struct CostSetting : Setting<> {
  using Setting::Setting;

  Setting<bool> Initialized{this, Sync::Yes, "initialized"};
  // UTC ticks.
  Setting<std::int64_t> StartTimestamp{this, Sync::Yes, "startTimestamp", -1};
  Setting<std::int64_t> EndTimestamp{this, Sync::Yes, "endTimestamp", -1};
  Setting<double> Factor{this, Sync::Yes, "factor", 1};

  // The first call starts it; later changes of the configuration don't reach it any more.
  double GetCurrentFactor(const Tuning::PathCosts::Path& pathCost);
};

struct RewardSetting : IndexedSetting {
  using IndexedSetting::IndexedSetting;
  Setting<bool> Claimed{this, Sync::Yes, "claimed"};
};

struct InitialStepSetting : Setting<> {
  using Setting::Setting;
  SettingsList<RewardSetting> SilverRewards{this, Sync::Yes, "silverRewards"};
  SettingsList<RewardSetting> GoldRewards{this, Sync::Yes, "goldRewards"};
  Setting<bool> ShowedUnlockAnimation{this, Sync::Yes, "isFullyUnlocked"};
};

struct SmallStepSetting : IndexedSetting {
  using IndexedSetting::IndexedSetting;
  RewardSetting SilverReward{this, Sync::Yes, "silverReward"};
  RewardSetting GoldReward{this, Sync::Yes, "goldReward"};
};

struct PathSetting : IndexedSetting {
  using IndexedSetting::IndexedSetting;
  CostSetting Cost{this, Sync::Yes, "cost"};
  InitialStepSetting InitialStep{this, Sync::Yes, "initialStep"};
  SettingsList<SmallStepSetting> SmallSteps{this, Sync::Yes, "smallSteps"};
};

struct ProgressMapSetting : Setting<> {
  using Setting::Setting;
  SettingsList<PathSetting> Paths{this, Sync::Yes, "paths"};

  // Of the world that the player is in.
  double GetCurrentFactor(const std::optional<Tuning::PathCosts>& pathCosts);
  // New worlds may stand before those that the player knows: shows each as unlocked that he has reached.
  static void UpgradeToNewVersion();
};

// Makes some levels easier for a player who comes back after a pause.
struct LapsingSetting : Setting<> {
  using Setting::Setting;
  Setting<std::int64_t> OffDuration{this, Sync::Yes, "offDuration"};  // how long the player was away, in ms
  Setting<int> TotalGames{this, Sync::Yes, "totalGames"};
  Setting<int> RemainingGames{this, Sync::Yes, "remainingGames"};
  Setting<double> Factor{this, Sync::Yes, "factor", 1};

  // Counts one level: exactly one call for each level start.
  double GetCurrentFactor(const std::vector<Tuning::LapsingCost>& lapsingCosts);
  void SetOffDuration(std::int64_t offDuration) { OffDuration.SetValue(offDuration); }
};

}  // namespace Quorvel
