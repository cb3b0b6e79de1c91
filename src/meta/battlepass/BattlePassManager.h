#pragma once

#include "core/types/Bundle.h"

namespace Quorvel {

class BattlePass;
class BattlePassSetting;
class UserProgress;

// The rules of the pass that runs, for a moment: the next configuration may change them. Without a pass there
// are no levels, and nothing is open.
class BattlePassManager {
 public:
  explicit BattlePassManager(UserProgress& progress);
  static BattlePassManager Current();  // of the player

  const std::shared_ptr<const BattlePass>& BattlePassConfig() const { return pass_; }
  BattlePassSetting& State() const { return state_; }

  int MaxLevel() const;  // that of the final reward
  bool IsLastLevelUnlocked() const;
  bool IsLevelUnlocked(int level) const;
  int PointsRrquireForLevel(int level) const;
  bool HasSeenAllLevlUnlocked() const;
  int UnSeenLevel() const;
  bool RequiresToShowPassPage() const;
  // Each level lights up once, when it is the newest one.
  bool CanPlayUnlockAnimation(int level) const;
  bool CanPlayAnyUnlockAnimation() const;

  // What a won game is worth. Attempts count from 1.
  int CalculatePoints(int attempt, bool isHard) const;
  void AddCollectedPoints(int amount);
  void FinishCurrentStage() { AddCollectedPoints(PointsRrquireForLevel(CurrentLevel())); }

  // Whether the player can take that reward now.
  bool IsRewardOpen(int level, bool paid) const;
  // Gives it to him. None when it isn't open.
  [[nodiscard]] std::optional<Bundle> Claim(int level, bool paid);

 private:
  int CurrentLevel() const;

  BattlePassSetting& state_;
  std::shared_ptr<const BattlePass> pass_;
};

// What others ask of the player's pass. It stays his when it is configured to begin at a later level. He gets
// orbs once it was explained.
bool IsBattlePassActive();
bool CanGrantBattlePassOrbs();
bool DoLevelsBringOrbs();  // not behind the last level of the pass
bool IsBattlePassPurchased();
[[nodiscard]] bool EnableGoldenPass();  // false when no pass runs

}  // namespace Quorvel
