#pragma once

#include "meta/events/QuorvelEvent.h"
#include "meta/events/WinStreakData.h"

namespace Quorvel {

// Wins in a row climb a ladder, whose rungs put boosters on every level.
class WinStreak : public QuorvelEvent {
 public:
  std::optional<WinStreakType> streakType;
  std::vector<RankedReward> rankedRewards;  // in ascending order; the last one is the top
  std::optional<int> stepsBackOnLose;       // absent: a loss takes all
  std::vector<WinChance> winChances;

  // The highest rung reached; -1 for none.
  int GetRankByWinStreak(int winStreak) const;
  const WinChance* GetWinChanceByTier(int tier) const;
  int TopOfLadder() const;  // in wins; 0 without rungs

  std::string GetConfigurableType() const override;
  const ClassInfo* GetEntryPopupType() const override;
  bool IsValid() const override;
};

// What others ask of the player's streak.
bool IsWinStreakActive();
// None when no streak runs. Without a rung reached: no chance, no rewards.
std::optional<WinChance> IsWinStreakActiveForWinChance();
std::optional<std::vector<RankedReward>> IsWinStreakActiveForRewards();
// At the end of each level. Whether a streak runs and has been updated.
bool UpdateWinStreak(bool isWon);

}  // namespace Quorvel
