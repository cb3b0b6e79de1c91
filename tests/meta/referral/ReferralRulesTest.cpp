/*
 * Checks which referral rewards are paid, and how often, by running a small JSON rule set against
 * a test player's progress and gold. The fixture is itself the player, so a test changes one input
 * (the level index, the list of friends or the presence of the rules) and then claims through the
 * same rules object. Claims are passed the player's referral progress, and repeated claims within
 * a test share it.
 */
#include <gtest/gtest.h>

#include "base/Records.h"
#include "meta/referral/ReferralConfig.h"
#include "meta/referral/ReferralSetting.h"
#include "tests/kit/game/TestPlayer.h"

using namespace Quorvel;

namespace {

struct Invitations : testing::Test, TestPlayer {
  Invitations() {
    SetPaths({{100, 300}});
    // The tier for 5 friends stands ahead of the tier for 1, so a getter that returned them
    // unsorted would fail the check on the front tier.
    Rules = FromJson<ReferralConfig>(*Json::Parse(R"({
      "system": {
        "maxLevelToBeReferred": 30,
        "referredStates": {
          "installed": {"reward": {"Undo": 1}},
          "completedLevel": {"minLevel": 9, "reward": {"Gold": 2000}}
        },
        "referrerRewards": [
          {"requiredState": "completedLevel", "requiredAmount": 5, "reward": {"Gold": 5000}},
          {"requiredState": "completedLevel", "requiredAmount": 1, "reward": {"Gold": 1000}}
        ],
        "referrerEndlessRewards": {"completedLevel": {"Gold": 100}}
      },
      "data": {"id": "MYCODE", "referrer": {"id": "FRIEND"}, "referees": []}
    })"));
  }
  void Invite(int count) {
    Rules.data->referees.resize(static_cast<std::size_t>(count), {.state = ReferralState::completedLevel});
  }
  int Gold() { return Consumables().CountOf(GoodTypes::Gold); }
  ReferralSetting& Claims() { return *Progress().Referral; }
  ReferralConfig Rules;
};

TEST_F(Invitations, AnInvitedPlayerIsPaidOnceHeHasPassedTheLevel) {
  const auto reward = Rules.GetAvailableReferredRewards().at(0);
  EXPECT_EQ(Rules.GetReferredStateId(reward.first), "completedLevel9");
  // An index of 9 only equals minLevel and isn't enough yet; 10 is the first that counts as having
  // passed the level.
  Progress().SetOldLevelIndex(9);
  EXPECT_EQ(Rules.CalculateCurrentReferralState(), ReferralState::installed);
  EXPECT_FALSE(Rules.Claim(reward, Claims()));
  Progress().SetOldLevelIndex(10);
  EXPECT_EQ(Rules.CalculateCurrentReferralState(), ReferralState::installedOrCompletedLevel);
  EXPECT_TRUE(Rules.Claim(reward, Claims()));
  EXPECT_FALSE(Rules.Claim(reward, Claims()));
  EXPECT_EQ(Gold(), 2000);
}

TEST_F(Invitations, EachFriendIsPaidForOnceInWhateverOrderHeClaims) {
  Invite(7);
  const auto tiers = Rules.GetOrderedReferrerRewards();
  EXPECT_EQ(tiers.front().requiredAmount, 1);
  EXPECT_TRUE(Rules.Claim(tiers[1], Claims()));
  // The tiers are thresholds on one count and don't add up: 7 friends less the highest threshold
  // of 5 leave 2, where 7 - 5 - 1 would leave 1. Claiming the lower tier afterwards therefore
  // changes nothing here.
  EXPECT_EQ(Rules.CountEndlessClaims(ReferralState::completedLevel, Claims()), 2);
  EXPECT_TRUE(Rules.Claim(tiers[0], Claims()));
  EXPECT_EQ(Rules.CountEndlessClaims(ReferralState::completedLevel, Claims()), 2);
  // One call pays for both remaining friends, 2 * 100, which is why the next call finds nothing to
  // claim.
  EXPECT_TRUE(Rules.ClaimEndless(ReferralState::completedLevel, Claims()));
  EXPECT_FALSE(Rules.ClaimEndless(ReferralState::completedLevel, Claims()));
  EXPECT_EQ(Gold(), 5000 + 1000 + 2 * 100);
}

TEST_F(Invitations, WithoutRulesNothingIsPaidAndNobodyCanBeInvited) {
  Invite(7);
  // The seven friends stay in the data, so the refusals below come from the absent rules and not
  // from an empty list.
  Rules.system.reset();
  EXPECT_EQ(Rules.GetMaxLevelToBeReferred(), -1);
  EXPECT_EQ(Rules.CalculateCurrentReferralState(), ReferralState::none);
  EXPECT_TRUE(Rules.GetOrderedReferrerRewards().empty());
  EXPECT_FALSE(Rules.ClaimEndless(ReferralState::completedLevel, Claims()));
  Rules.data.reset();
  EXPECT_FALSE(Rules.GetIsReferred());
  EXPECT_EQ(Rules.GetReferredCount(ReferralState::none), 0);
}

}  // namespace
