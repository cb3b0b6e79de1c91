#include "meta/battlepass/BattlePassManager.h"

#include "meta/battlepass/BattlePass.h"
#include "meta/battlepass/BattlePassSetting.h"
#include "meta/events/ParsedQuorvelEvents.h"
#include "player/Bundles.h"
#include "player/Grant.h"
#include "player/Lookups.h"
#include "player/UserProgress.h"
#include "tutorial/FTUE_BattlePass.h"
#include "tutorial/PlayedFTUEs.h"

namespace Quorvel {

BattlePassManager::BattlePassManager(UserProgress& progress)
    : state_(*progress.BattlePass), pass_(GetActiveEvent<BattlePass>(state_)) {}

BattlePassManager BattlePassManager::Current() { return BattlePassManager(Lookups::Progress()); }

int BattlePassManager::CurrentLevel() const { return state_.CurrentLevel.Value(); }
int BattlePassManager::MaxLevel() const { return pass_ ? pass_->MaxLevel() : 0; }
bool BattlePassManager::IsLastLevelUnlocked() const { return pass_ && CurrentLevel() >= MaxLevel(); }
bool BattlePassManager::IsLevelUnlocked(int level) const {
  return pass_ && (level < CurrentLevel() || state_.UnlockedFinalLevel.Value());
}

int BattlePassManager::PointsRrquireForLevel(int level) const {
  if (!pass_ || pass_->pointsRequired.empty()) return 0;
  const int last = static_cast<int>(pass_->pointsRequired.size()) - 1;
  return pass_->pointsRequired[static_cast<std::size_t>(std::clamp(level - 1, 0, last))];
}

bool BattlePassManager::HasSeenAllLevlUnlocked() const {
  return IsLastLevelUnlocked() && state_.LastSeenLevel.Value() == CurrentLevel();
}
int BattlePassManager::UnSeenLevel() const { return CurrentLevel() - state_.LastSeenLevel.Value(); }

bool BattlePassManager::RequiresToShowPassPage() const {
  return UnSeenLevel() > 0 || (state_.IsGolden.Value() && !state_.HasPlayedPassActivateAnimation.Value());
}

bool BattlePassManager::CanPlayUnlockAnimation(int level) const {
  const bool isNewest = IsLevelUnlocked(level) && CurrentLevel() - level == 1;
  if (!isNewest && !IsLastLevelUnlocked()) return false;
  const Setting<bool>* played = state_.PlayedStageActivateAnimations.Find(level);
  return !played || !played->Value();
}

bool BattlePassManager::CanPlayAnyUnlockAnimation() const {
  for (int level = 1; level < MaxLevel(); ++level) {
    if (CanPlayUnlockAnimation(level)) return true;
  }
  return false;
}

int BattlePassManager::CalculatePoints(int attempt, bool isHard) const {
  if (!pass_) return 0;
  const int points = attempt == 1 ? pass_->firstTryMultiplier : attempt > 1 ? pass_->secondTryMultiplier : 1;
  return isHard ? points * pass_->hardLevelMultiplier : points;
}

void BattlePassManager::AddCollectedPoints(int amount) {
  if (!pass_) return;
  state_.AddPoints(amount);
  while (CurrentLevel() <= MaxLevel()) {
    const int required = PointsRrquireForLevel(CurrentLevel());
    if (state_.CollectedPoints.Value() < required) break;
    if (CurrentLevel() == MaxLevel()) {
      state_.UnlockedFinalLevel.SetValue(true);
      break;
    }
    state_.CurrentLevel.Add(1);
    state_.CollectedPoints.Add(-required);
  }
}

bool BattlePassManager::IsRewardOpen(int level, bool paid) const {
  const bool isReached = IsLevelUnlocked(level) || (level == MaxLevel() && IsLastLevelUnlocked());
  return level >= 1 && level <= MaxLevel() && isReached && !state_.Finished.Value() &&
         (!paid || state_.IsGolden.Value()) && !state_.HasClaimed(level, paid);
}

std::optional<Bundle> BattlePassManager::Claim(int level, bool paid) {
  const std::optional<Bundle> reward = pass_ ? pass_->GetBundleAtLevel(level, paid) : std::nullopt;
  if (!reward || HasInvalidCardPackItem(*reward)) return std::nullopt;
  const std::string reason = level == MaxLevel() ? "BattlePassEnd"
                             : paid              ? "BattlePassPaidReward"
                                                 : "BattlePassFreeReward";
  const auto given = GrantOnce([&] { return IsRewardOpen(level, paid); },
                               [&] { state_.MarkClaimed(level, paid); }, *reward, reason, "BattlePass");
  if (given) state_.ReportClaimed(level, paid, reward->id);
  return given;
}

bool IsBattlePassActive() { return IsEventActive(*Lookups::Progress().BattlePass); }
bool CanGrantBattlePassOrbs() {
  return IsBattlePassActive() && WasFTUEHad<FTUE_BattlePass>(Lookups::Progress());
}
bool DoLevelsBringOrbs() {
  return CanGrantBattlePassOrbs() && !BattlePassManager::Current().IsLastLevelUnlocked();
}
bool IsBattlePassPurchased() {
  return IsBattlePassActive() && Lookups::Progress().BattlePass->IsGolden.Value();
}
bool EnableGoldenPass() {
  if (!IsBattlePassActive()) return false;
  Lookups::Progress().BattlePass->EnableGoldenPass();
  return true;
}

}  // namespace Quorvel
