/*
 * Checks how a predicted chance of paying steers ads and difficulty, from the curves up to the
 * player's setting, and how the ads configuration answers lookups. The fixture stops the clock,
 * loads a configuration with easily computed curves and records each reported change of the
 * prediction. Tests move time with Wait and read the changes with TakeTold, which also clears them
 * for the next check. The curve and configuration tests need no player and stand alone.
 */
#include <gtest/gtest.h>

#include "analytics/records/CommerceRecords.h"
#include "meta/ads/PayerPredictionSetting.h"
#include "player/configuration/AdsConfiguration.h"
#include "player/UserSettings.h"
#include "tests/kit/Complaints.h"
#include "tests/kit/game/TestPlayer.h"
#include "tests/kit/StoppedClock.h"

using namespace Quorvel;

namespace {

using Growth = DoubleComparableConstrainedLogisticGrowthFunction;
using Change = AnalyticsPayerPredictionData::UpdateActionType;

// With k at 0 a curve keeps the value of its a at all times, so results can be worked out by hand.
// The first keys equal the default prediction of 0.6 and are therefore hit exactly: FreeGold
// starts at 0.8.
constexpr const char* fullConfiguration = R"({
  "defaultPrediction": 0.6,
  "dropdownCurve": { "a": 1, "s": 10, "k": 0.01 },
  "gameDifficulty": { "fallbackDurationInHours": 24, "forceUsage": true,
    "curves": [ { "a": 1.2, "k": 0, "comparableValue": 0.6 } ] },
  "ads": {
    "rewardedPayerReductionFactor": 0.25,
    "rewardedCurves": { "FreeGold": [ { "a": 0.8, "k": 0, "comparableValue": 0.6 },
                                      { "a": 0.4, "k": 0, "comparableValue": 1 } ] },
    "interstitialCurves": { "EndgameWon": [ { "a": 0.5, "k": 0, "constraintValue": 30, "comparableValue": 0.6 } ] },
    "adsCooldowns": [
      { "segmentationId": "all", "rewarded": { "cooldownMinutes": 5 } },
      { "segmentationId": "all", "rewarded": { "startDelayMinutes": 10, "cooldownMinutes": 30 } } ] } })";

// StoppedClock comes before TestPlayer among the bases, so the player is built with time already
// standing still. Player is bound before the constructor's body fills the configuration, so the
// setting has to read it later, and its first change is reported late enough for Told to catch it.
struct PayerPredictionTest : testing::Test, StoppedClock, TestPlayer {
  PayerPredictionTest() : StoppedClock(20'000 * Day + 8 * Hour) {  // eight in the morning
    Config.core.segmentations = {{.id = "all"}};
    Config.PrepareData();
    Config.payerPredictionConfig = *Json::Parse(fullConfiguration);
    Events.PayerPredictionChanged.Subscribe(nullptr, "Test",
                                            [this](const AnalyticsPayerPredictionData& data, const auto&) {
                                              Told.push_back(*data.UpdateAction());
                                            });
  }
  std::vector<Change> TakeTold() { return std::exchange(Told, {}); }
  // The clock counts milliseconds: 0.01 minutes are 600 of them, enough to step just past a limit.
  void Wait(double minutes) { Now += static_cast<std::int64_t>(minutes * 60'000); }

  std::vector<Change> Told;
  PayerPredictionSetting& Player = *Settings().PayerPrediction;
};

}  // namespace

TEST(GrowthCurvesTest, ChoosesBetweenTheCurvesAroundAKey) {
  const LogisticGrowthFunction growth{.a = 0.1, .k = 0.05};
  EXPECT_NEAR(growth.Evaluate(10), 0.15483, 1e-5);
  // The second argument moves the start of the curve: 110 from a start at 10 is evaluated as 100.
  EXPECT_NEAR(growth.Evaluate(110, 10), 0.94283, 1e-5);

  Growth low, high;
  low.a = 0.1, low.s = 0.8, low.k = 0.05, low.constraintValue = 20, low.comparableValue = 0.2;
  high.a = 0.2, high.s = 0.9, high.k = 0.1, high.constraintValue = 20, high.comparableValue = 0.6;
  low.defaultValue = 0.3;
  // Given in falling order of their keys, so the function may not count on a sorted list.
  const std::vector<Growth> curves{high, low};
  const auto at = [&](double t, double key) { return Growth::EvaluateMultiple(curves, t, 7, key); };
  // Both curves begin at 20, so 40 lies 20 into them, where low gives 0.19299 and high 0.57015.
  // Key 0.3 is a quarter of the way from 0.2 to 0.6, and 0.19299 + 0.25 * 0.37716 makes 0.28728.
  EXPECT_NEAR(at(40, 0.3), 0.28728, 1e-5);
  EXPECT_DOUBLE_EQ(at(19, 0.2), 0.3) << "its own default before it begins";
  EXPECT_DOUBLE_EQ(at(40, 0.7), 0) << "nothing above the last key";
  EXPECT_NEAR(at(40, 0.1), 0.19299 / 2, 1e-5) << "half the way from nothing at key 0";
  // The third argument is the answer when there are no curves, and also when a curve can't be
  // computed, as with s at 0 below.
  EXPECT_DOUBLE_EQ(Growth::EvaluateMultiple({}, 40, 7, 0.3), 7);
  Growth broken;
  broken.s = 0;
  EXPECT_DOUBLE_EQ(Growth::EvaluateMultiple(std::array{broken}, 40, 7, 0), 7);
}

TEST_F(PayerPredictionTest, FollowsTheServiceUpwardsAndFallsWithWonLevels) {
  EXPECT_FLOAT_EQ(Player.GetProbabilityByPayerPrediction(RewardedPlacement::FreeGold), 0.8f);
  EXPECT_EQ(Player.GetProbabilityByPayerPrediction(InterstitialPlacement::EndgameWon), 0)
      << "not before level 30";
  EXPECT_DOUBLE_EQ(Player.GetDifficultyByPayerPrediction(), 1.2);
  EXPECT_EQ(TakeTold(), std::vector{Change::InitializedWithDefaultValue});

  Player.UpdateFirebasePercentile(0.5);
  EXPECT_EQ(Player.ClientPercentile(), 0.5) << "the first one counts, also when it is lower";
  // Of these four calls two count as changes. The repeated 0.5 and the empty value are ignored;
  // 0.8 raises the player's value; the last 0.5 leaves that value alone but is reported, and
  // becomes the floor for the drops below.
  Player.UpdateFirebasePercentile(0.5);
  Player.UpdateFirebasePercentile({});
  Player.UpdateFirebasePercentile(0.8);
  Player.UpdateFirebasePercentile(0.5);
  EXPECT_EQ(Player.ClientPercentile(), 0.8);
  // 0.8 lies halfway between the keys 0.6 and 1, so the chance is halfway between 0.8 and 0.4.
  EXPECT_FLOAT_EQ(Player.GetProbabilityByPayerPrediction(RewardedPlacement::FreeGold), 0.6f);
  EXPECT_EQ(TakeTold(), std::vector(3, Change::FirebasePredictionChanged));

  Player.DropClientPercentileDown();
  EXPECT_NEAR(Player.ClientPercentile(), 0.75491, 1e-5);
  // The first win took away about 0.045. Twenty more at that rate would go below zero, so the
  // floor is certainly reached.
  for (int win = 0; win < 20; ++win) Player.DropClientPercentileDown();
  EXPECT_EQ(Player.ClientPercentile(), 0.5) << "never below what the service says";
  TakeTold();
  // At the floor a win changes nothing, and what doesn't change must not be reported.
  Player.DropClientPercentileDown();
  EXPECT_TRUE(TakeTold().empty());
}

TEST_F(PayerPredictionTest, WhoPaysIsAPayerForGoodWithOrdinaryLevelsAndFewerAds) {
  // The interstitial curve starts at 30 and gives 0 before that, so the player has to be further
  // on for its 0.5 to show.
  Progress().SetOldLevelIndex(39);
  EXPECT_FLOAT_EQ(Player.GetProbabilityByPayerPrediction(InterstitialPlacement::EndgameWon), 0.5f);
  TakeTold();
  Player.SetAsPayer();
  // Becoming a payer a second time is no change and is not reported.
  Player.SetAsPayer();
  Player.UpdateFirebasePercentile(0.9);
  EXPECT_EQ(TakeTold(), (std::vector{Change::PayerStateChanged, Change::FirebasePredictionChanged}));
  EXPECT_EQ(Player.GetProbabilityByPayerPrediction(InterstitialPlacement::EndgameWon), 0);
  // 0.8 less the quarter set by rewardedPayerReductionFactor leaves 0.6. Rewarded ads become
  // fewer, while interstitials stop altogether.
  EXPECT_FLOAT_EQ(Player.GetProbabilityByPayerPrediction(RewardedPlacement::FreeGold), 0.6f);
  // The difficulty returns to 1 evenly over the 24 hours configured: after 12 of them half of the
  // extra 0.2 is left, hence 1.1.
  Wait(12 * 60);
  EXPECT_NEAR(Player.GetDifficultyByPayerPrediction(), 1.1, 1e-9);
  Wait(12 * 60);
  EXPECT_EQ(Player.GetDifficultyByPayerPrediction(), 1);
}

TEST_F(PayerPredictionTest, AdsWaitFromTheDaysFirstStartAndFromOneToTheNext) {
  Player.ResetAdDelay();
  // Exactly ten minutes are not enough; the delay has to be exceeded, as the cooldown has to be
  // further down.
  Wait(10);
  EXPECT_FALSE(Player.IsRewardedDelayOver());
  EXPECT_TRUE(Player.IsInterstialDelayOver()) << "nothing is configured";
  Wait(0.01);
  EXPECT_TRUE(Player.IsRewardedDelayOver());
  EXPECT_FALSE(Player.IsRewardedCooldownOver()) << "the last entry of the player's segments holds";
  // On the same day this leaves the start delay alone but starts the cooldown anew. Counted from
  // the first call, the 30 minutes would be over at the next check.
  Player.ResetAdDelay();
  EXPECT_TRUE(Player.IsRewardedDelayOver()) << "another start on the same day";
  Wait(30);
  EXPECT_FALSE(Player.IsRewardedCooldownOver());
  Wait(0.01);
  EXPECT_TRUE(Player.IsRewardedCooldownOver());
  Now -= Day;  // whoever sets his clock back needn't wait for a day
  EXPECT_TRUE(Player.IsRewardedCooldownOver());
  // The clock now shows the day before, and that counts as another day just as a later one would.
  Player.ResetAdDelay();
  EXPECT_FALSE(Player.IsRewardedDelayOver()) << "another day";
}

TEST(AdsConfigurationTest, KnowsChancesAndIdsAndAnswersNothingWhereNothingIsSaid) {
  const Complaints complaints;
  AdsConfiguration ads;
  EXPECT_EQ(ads.GetAdId(AdNetworkType::AdMob, AdType::Banner, 0), "");
  ASSERT_TRUE(ads.LoadFromJson(
      std::string_view(R"({ "ChestRewardedPlacementProbabilities": { "StarChest": 0.5 } })")));
  EXPECT_EQ(ads.GetRewardedPlacementProbability(RewardedPlacement::StarChest), 0)
      << "only behind the other table";
  ASSERT_TRUE(ads.LoadFromJson(std::string_view(R"({
    "AdMob": { "adUnitIds": [ "network" ], "RewardedVideo": { "adUnitIds": [ "a", "b", "c" ] } },
    "RewardedPlacementProbabilities": { "CardDraw": 0.25 },
    "ChestRewardedPlacementProbabilities": { "StarChest": 0.5, "CardDraw": 1 },
    "testAdGroups": [ { "networkType": "Fake" }, { "networkType": "AdMob", "adUnitId": "t" } ] })")));
  // StarChest is missing from the first table and is found in the chests' table. CardDraw is in
  // both, and the first table wins with 0.25.
  EXPECT_EQ(ads.GetRewardedPlacementProbability(RewardedPlacement::StarChest), 0.5f);
  EXPECT_EQ(ads.GetRewardedPlacementProbability(RewardedPlacement::CardDraw), 0.25f);
  EXPECT_EQ(ads.GetInterstitialPlacementProbability(InterstitialPlacement::EndgameWon), 0);
  // An index past the end starts again from the front: 4 with three ids is 4 % 3 = 1, so "b".
  EXPECT_EQ(ads.GetAdId(AdNetworkType::AdMob, AdType::RewardedVideo, 4), "b");
  EXPECT_EQ(ads.GetAdUnitID(AdNetworkType::AdMob), "network");
  EXPECT_TRUE(ads.GetAdIds(AdNetworkType::Fake, AdType::RewardedVideo).empty());
  ASSERT_EQ(ads.GetTestAdGroups(AdNetworkType::AdMob).size(), 1u);
  EXPECT_EQ(ads.GetTestAdGroups(AdNetworkType::AdMob).front().adUnitId, "t");
}
