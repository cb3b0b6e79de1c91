#pragma once

#include "core/types/Bundle.h"
#include "meta/events/QuorvelEvent.h"

namespace Quorvel {

// A season of levels that won games fill with points. Each level has a free reward and one for holders of the
// golden pass, and behind the last one there may be a final reward.
//
// Pass levels count from 1. There are `pointsRequired.size()` of them, and the final one lies behind.
class BattlePass : public QuorvelEvent {
 public:
  int minLevel = 0;  // the first level index at which the player takes part
  std::string skin;
  int firstTryMultiplier = 0, secondTryMultiplier = 0;  // points for a won game
  int hardLevelMultiplier = 0;                          // multiplies them
  std::vector<int> pointsRequired;                      // to complete each level
  std::string goldenPassBundleId;
  std::string RewardsFreeBundlePrefix, RewardsPaidBundlePrefix;  // "free" stands for "free00", "free01" ...
  std::string finalRewardBundle, finalRewardBundleFree;          // empty for none
  std::string promotionTag;                                      // what invites to the golden pass

  int MaxLevel() const { return static_cast<int>(pointsRequired.size()) + 1; }
  // To grant and to show: its gold is an amount. None when the configuration lacks it. The final reward's
  // level is MaxLevel().
  std::optional<Bundle> GetBundleAtLevel(int level, bool paid) const;
  const std::string& FinalRewardId(bool paid) const {
    return paid ? finalRewardBundle : finalRewardBundleFree;
  }
  // Sells the golden pass, and switches it on when it is granted.
  std::optional<Bundle> GetBattlePassActivationBundle() const;

  const ClassInfo* GetEntryPopupType() const override;
  const ClassInfo* GetEntryLesson() const override;
  void OnParsed(const GameConfigurationWrapper& configuration) const override;
  bool IsValid() const override;
  bool HasValidBundles(double goldFactor) const override;
  bool HasValidLevel() const override;
};

}  // namespace Quorvel
