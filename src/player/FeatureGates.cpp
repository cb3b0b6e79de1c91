#include "player/FeatureGates.h"

#include "player/UserProgress.h"

namespace Quorvel {

bool FeatureGates::UseNewEndPopupWithoutLostGoods() const { return false; }
bool FeatureGates::CrownRunBets() const { return false; }
bool FeatureGates::CanSkipStreakAnimation() const { return false; }
bool FeatureGates::UseLevellessProgress() { return false; }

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
  UpdateWinStreak(false);
  Progress().MustBeWithinLevel.Reset();
}

bool FeatureGates::IsPlayApartActive() const { return LiveEvents::IsActive(LiveEvents::Kind::PlayApart); }

}  // namespace Quorvel
