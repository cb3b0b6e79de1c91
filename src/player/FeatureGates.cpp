#include "player/FeatureGates.h"

#include "framework/config/GameConfiguration.h"
#include "player/UserProgress.h"
#include "standins/MicroEvents.h"
#include "standins/MissionsSetting.h"

namespace Quorvel {

bool FeatureGates::HasExperimentFlag(std::optional<bool> ConfigurationDelta::* flag) const {
  return std::ranges::any_of(Deltas(),
                             [flag](const ConfigurationDelta* delta) { return delta->*flag == true; });
}

bool FeatureGates::UseNewEndPopupWithoutLostGoods() const {
  return HasExperimentFlag(&ConfigurationDelta::useNewEndgameWithoutLostGoods);
}
bool FeatureGates::CrownRunBets() const { return HasExperimentFlag(&ConfigurationDelta::activateBetForEOC); }
bool FeatureGates::CanSkipStreakAnimation() const {
  return GetConfigValue(&ConfigurationDelta::useNewFunnel).value_or(false);
}

bool FeatureGates::IsLevelless() const {
  if (HasExperimentFlag(&ConfigurationDelta::useLevellessProgress)) return true;
  const GameConfigurationWrapper* config = Configuration();
  return config && (config->WasInCrownRun() || config->InCrownRunTransition) && CrownRunBets();
}

bool FeatureGates::UseLevellessProgress() {
  const bool useLevelless = IsLevelless();
  if (!Configuration() || HasExperimentFlag(&ConfigurationDelta::useLevellessProgress)) return useLevelless;
  // The last answer about the crown run may be older than this start or this configuration. The new one looks
  // at the level and comes here again; meanwhile the player counts as he was saved.
  if (!useLevelless && CrownRunBets() && Progress().LevellessConvertedIndex() != 0) {
    if (std::exchange(isAskingForCrownRun_, true)) return true;
    const bool isInCrownRun = Configuration()->IsInCrownRun();
    isAskingForCrownRun_ = false;
    if (isInCrownRun) return true;
  }
  ConvertProgressType(useLevelless);
  return useLevelless;
}

void FeatureGates::CheckExperiments() {
  if (Configuration()) ConvertProgressType(UseLevellessProgress());
}

// The stored progress counts in the way that is not in use any more.
void FeatureGates::ConvertProgressType(bool useLevelless) {
  UserProgress& progress = Progress();
  const int converted = progress.LevellessConvertedIndex();
  if (useLevelless) {
    if (converted >= progress.OldLevelIndex()) return;
    progress.SetLevellessProgress();
  } else {
    if (converted == 0) return;
    progress.SetOldLevelIndex(std::min(converted, Configuration()->GetReleasedLevelsCount()));
    progress.ClearLevellessState();
  }
  progress.SyncAnalyticsProgress();
}

bool FeatureGates::CanShowCollectablesEvent() const { return false; }
bool FeatureGates::CanCacheCollectablesEvent() const { return false; }
bool FeatureGates::CanShowMissions() const { return false; }
bool FeatureGates::CanGrantStickerPacks() const { return CanShowCollectablesEvent(); }

bool FeatureGates::IsBoardGameActive() const { return LiveEvents::IsActive(LiveEvents::Kind::BoardGame); }
bool FeatureGates::CanGrantDice() const { return IsBoardGameActive(); }
bool FeatureGates::IsAllBoardGameFTUECompleted() const { return false; }

bool FeatureGates::IsBattlePassActive() const { return LiveEvents::IsActive(LiveEvents::Kind::BattlePass); }
bool FeatureGates::CanGrantBattlePassOrbs() const { return IsBattlePassActive(); }
bool FeatureGates::IsBattlePassPurchased() const { return IsBattlePassActive(); }

bool FeatureGates::IsWinStreakActive() const { return LiveEvents::IsActive(LiveEvents::Kind::WinStreak); }
std::optional<WinChance> FeatureGates::IsWinStreakActiveForWinChance() const { return std::nullopt; }
std::optional<std::vector<RankedReward>> FeatureGates::IsWinStreakActiveForRewards() const {
  return std::nullopt;
}
bool FeatureGates::UpdateWinStreak(bool) { return IsWinStreakActive(); }

void FeatureGates::CheckAppCloseInLevel() {
  if (!Progress().MustBeWithinLevel.Value()) return;
  MissionsSetting::UpdateOnLevelLost();
  MicroEventSetting::UpdateOnLevelLost();
  UpdateWinStreak(false);
  Progress().MustBeWithinLevel.Reset();
}

bool FeatureGates::IsPlayApartActive() const { return LiveEvents::IsActive(LiveEvents::Kind::PlayApart); }

}  // namespace Quorvel
