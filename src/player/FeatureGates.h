#pragma once

#include <vector>

#include "player/PlayerData.h"
#include "standins/LiveEvents.h"

namespace Quorvel {

// What the features may show, grant or count for this player now, each as one question.
class FeatureGates : public PlayerData {
 public:
  // Switches of the configuration.
  bool UseNewEndPopupWithoutLostGoods() const;
  bool CrownRunBets() const;
  bool CanSkipStreakAnimation() const;
  // Whether worlds are completed with stars instead of levels. Converts the stored progress when that
  // changed.
  bool UseLevellessProgress();

  // The sticker album and the daily missions.
  bool CanShowCollectablesEvent() const;
  bool CanCacheCollectablesEvent() const;
  bool CanShowMissions() const;
  bool CanGrantStickerPacks() const;

  bool IsBoardGameActive() const;
  bool CanGrantDice() const;
  bool IsAllBoardGameFTUECompleted() const;

  bool IsBattlePassActive() const;
  bool CanGrantBattlePassOrbs() const;
  bool IsBattlePassPurchased() const;

  bool IsWinStreakActive() const;
  // None when no streak runs. Without a rung reached: no chance, no rewards.
  std::optional<WinChance> IsWinStreakActiveForWinChance() const;
  std::optional<std::vector<RankedReward>> IsWinStreakActiveForRewards() const;
  // Whether a streak runs and has been updated.
  bool UpdateWinStreak(bool isWon);

  // For the Play button: a level that the program was closed in counts as lost.
  void CheckAppCloseInLevel();

  bool IsPlayApartActive() const;
};

}  // namespace Quorvel
