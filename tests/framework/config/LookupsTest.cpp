#include <gtest/gtest.h>

#include "framework/config/GameConfiguration.h"
#include "framework/config/LevelEntryFee.h"
#include "tests/framework/config/Facts.h"
#include "tests/kit/Complaints.h"
#include "tests/kit/StoppedClock.h"

namespace Quorvel {
namespace {

struct ConfigLookups : testing::Test {
  Complaints complaints;
  Facts player;
  GameConfiguration document{player};

  GameConfigurationWrapper& Load(std::string_view text) {
    EXPECT_TRUE(document.LoadFromJson(text));
    return *document.Configuration();
  }
};

TEST_F(ConfigLookups, PricesComeFromTheHighestRowThatSaysThem) {
  auto& config = Load(R"({"core": {"economy": [
      {"minLevel": 20, "cost": {"levelEntry": 150, "undo": []}, "reward": {"level": {"won": 7}}},
      {"minLevel": 0, "cost": {"levelEntry": 100, "wildcard": 50, "undo": [1, 2], "cardDraw": [3]},
       "reward": {"level": {"won": 5, "wonAd": 6}, "ads": {"starChest": 30}}, "products": {"a": 10}},
      {"minLevel": 20, "cost": {"levelEntry": 999}}]}})");
  player.Level = 19;
  EXPECT_EQ(config.GetCurrentGoldCosts(), 100);
  player.Level = 20;
  EXPECT_EQ(config.GetCurrentGoldCosts(), 150);  // of equal rows the first one holds
  EXPECT_EQ(config.GetCurrentCost().wildcard, 50);
  EXPECT_EQ(config.GetCurrentCost().undo, (std::vector{1, 2}));  // an empty list says nothing
  EXPECT_EQ(config.GetCurrentReward().level.won, 7);
  EXPECT_EQ(config.GetCurrentReward().level.wonAd, 6);
  EXPECT_EQ(config.GetCurrentReward().ads.starChest, 30);
  EXPECT_FALSE(config.GetCurrentReward().level.lost);
  EXPECT_EQ(*config.GetCurrentShop().products.Find("a"), 10);
  EXPECT_EQ(config.GetProgressMapGoldCostsForLevelIndex(3), 100);
}

constexpr std::string_view crownRunConfig = R"({
  "core": {"segmentations": [{"id": "rich", "belowEntryCoins": [{"min": 3}]}, {"id": "all"}],
           "config": [{"segmentation": "all", "crownRunFactor": 1.5}, {"segmentation": "rich", "crownRunFactor": 2},
                      {"segmentation": "unknown", "crownRunFactor": 9}],
           "economy": [{"minLevel": 0, "cost": {"levelEntry": 25}}]},
  "progressMap": {"paths": [{"releaseTimestamp": 1, "levelCount": 10}]},
  "tournaments": {"UserCrownRun": {"tournamentInfo": {"type": 1, "tournament": 4}, "startTimestamp": 1}}})";

TEST_F(ConfigLookups, TheCrownRunCostsMoreByTheGroupOfThePlayer) {
  auto& config = Load(crownRunConfig);
  player.Level = 10;
  EXPECT_EQ(config.GetCurrentGoldCosts(), 25);  // not entered yet
  player.CrownRunSeen = 4;
  EXPECT_EQ(config.GetCurrentGoldCosts(), 38);  // 37.5 goes to the even neighbour
  EXPECT_EQ(config.GetProgressMapGoldCostsForLevelIndex(10), 38);
  EXPECT_EQ(config.GetPathName(3), "CrownRun");
  player.Gold = 75;  // three entries without the factor: the group is chosen by the bare price
  EXPECT_EQ(config.GetCurrentGoldCosts(), 38);  // chosen once a frame
  ++player.FrameCount;
  EXPECT_EQ(config.GetCurrentGoldCosts(), 50);
}

TEST_F(ConfigLookups, TheFeeOfTheCrownRunIsCutAndThenRoundedOnce) {
  auto& config = Load(crownRunConfig);
  player.Level = 10;
  player.CrownRunSeen = 4;
  for (const auto& [cost, fee] : {std::pair{285, 425}, {305, 455}, {315, 470}, {25, 37}}) {
    config.core.economy.front().cost.levelEntry = cost;
    ++player.Level;  // prices are kept for each level
    EXPECT_EQ(LevelEntryFee(config), fee) << cost;
  }
}

TEST_F(ConfigLookups, LevelsLieInTheReleasedWorlds) {
  const StoppedClock clock(1000);
  auto& config = Load(R"({"progressMap": {"paths": [
      {"releaseTimestamp": 1000, "startLevelIndex": 0, "levelCount": 10, "addressableName": "A", "hardLevels": [10]},
      {"releaseTimestamp": 1001, "startLevelIndex": 10, "levelCount": 20, "addressableName": "B"},
      {"releaseTimestamp": 5, "startLevelIndex": 30, "levelCount": 5, "addressableName": "C"}]}})");
  struct {
    int Number, Released, All;
  } const cases[] = {{1, 0, 0}, {10, 0, 0}, {11, 3, 1}, {30, 3, 1}, {31, 3, 2}, {36, 3, 3}};
  for (const auto& [number, released, all] : cases) {
    EXPECT_EQ(config.GetPathIndex(number, true), released) << number;
    EXPECT_EQ(config.GetPathIndex(number, false), all) << number;
  }
  EXPECT_EQ(config.GetReleasedLevelsCount(), 15);  // wherever they lie
  EXPECT_EQ(config.GetPathName(10), "A");
  EXPECT_EQ(config.GetPathName(11), "CrownRun");
  player.Level = 10;
  EXPECT_TRUE(config.IsHardLevel());
  EXPECT_TRUE(config.IsAtEndOfContent());
}

TEST_F(ConfigLookups, BundlesComeWithoutDiceForWhoCannotUseThem) {
  auto& config = Load(R"({"products": [{"id": "p", "price": {"storeId": "s"}}], "bundles": [
      {"id": "b", "productId": "p", "goods": {"Gold": 1}}, null,
      {"id": "b", "productId": "p", "goods": {"Gold": 2, "Dice": 3, "Hats": 4}}]})");
  const auto bundle = config.GetBundleById("b");
  EXPECT_EQ(bundle->goods, (OrderedMap<GoodTypes, int>{{GoodTypes::Gold, 2}}));  // the last one of that id
  player.HasBoard = true;
  EXPECT_EQ(*config.GetBundleById("b")->goods.Find(GoodTypes::Dice), 3);
  EXPECT_EQ(*config.GetBundleByProductId("p")->goods.Find(GoodTypes::Gold), 1);  // the first one
  EXPECT_EQ(config.GetProductByBundleId("b")->price.storeId, "s");
  EXPECT_EQ(config.GetBundleById("x"), nullptr);
  EXPECT_EQ(config.GetProductsByIds({"x", "p"}),
            (std::vector<std::shared_ptr<SolitaireProduct>>{nullptr, config.GetProductById("p")}));
}

TEST_F(ConfigLookups, GoldForMoneyFollowsTheCheapestPack) {
  auto& config = Load(R"({
      "core": {"economy": [{"minLevel": 0, "products": {"s5": 1000}}, {"minLevel": 3, "products": {"s5": 5000}}]},
      "products": [{"id": "p5", "price": {"storeId": "s5", "tier": 5}}, {"id": "p9", "price": {"storeId": "s9", "tier": 9}},
                   {"id": "d3", "price": {"diamonds": 3}}, {"id": "f2", "price": {"tier": 2}}],
      "bundles": [{"id": "lost", "productId": "gone", "goods": {"Gold": 1}},
                  {"id": "gems", "productId": "d3", "goods": {"Gold": 100}},
                  {"id": "gift", "productId": "f2", "goods": {"Gold": 200}},
                  {"id": "small", "productId": "p5", "goods": {"Gold": 500}},
                  {"id": "large", "productId": "p9", "goods": {"Gold": 1200}}, {"id": "none"}],
      "userInterface": {"shop": {"products": [{"bundleId": "none"}, {"bundleId": "lost"}, {"bundleId": "gems"}, {"bundleId": "gift"}, {"bundleId": "large"}, {"bundleId": "small"}]}}})");
  EXPECT_EQ(config.GetAdjustedGoldByMultiplier(3), 1202);  // 2 x 3 x 1000 / 4.99
  EXPECT_EQ(*config.GetBundleById("small")->goods.Find(GoodTypes::Gold), 1000);
  player.Level = 3;  // now the pack holds more than the other: it stays the base
  EXPECT_EQ(config.GetAdjustedGoldByMultiplier(3), 6012);
  EXPECT_EQ(config.GetAdjustedGoldByMultiplier(0), 0);
  EXPECT_EQ(config.GetAdjustedGoldByMultiplier(std::numeric_limits<double>::infinity()), 0);
  EXPECT_EQ(complaints.Take(), "Infinity GoldMultiplier");
  EXPECT_EQ(config.GetAdjustedGoldByMultiplier(1e300), 0);
  EXPECT_TRUE(complaints.Take().starts_with("Negative adjustedGold"));
}

TEST_F(ConfigLookups, APurchaseGrantsTheConfiguredBundle) {
  auto& config = Load(
      R"({"bundles": [{"id": "b", "goods": {"Gold": 100, "Wildcard": 2, "Dice": 1}, "cardPacks": {"Rare": 1}},
                                      {"id": "bonus", "goods": {"Gold": 5}}]})");
  const Bundle server{.id = "b", .goods = {{GoodTypes::Gold, 1}, {GoodTypes::Wildcard, 3}}};
  const Bundle granted = config.GetLocalBundleWithBonuses(server, {{.id = "bonus"}}, {.Value = 70});
  EXPECT_EQ(granted.goods, (OrderedMap<GoodTypes, int>{{GoodTypes::Gold, 75}, {GoodTypes::Wildcard, 2}}));
  ASSERT_EQ(complaints.Lines.size(), 2u);  // nothing about dice for who has no board game
  EXPECT_TRUE(complaints.Lines[0].contains("b Wildcard S 3 L 2"));
  EXPECT_TRUE(complaints.Lines[1].contains("b Kind only L has Rare"));
  complaints.Lines.clear();
  EXPECT_EQ(config.GetLocalBundleFor({.id = "x", .goods = {{GoodTypes::Undo, 1}}}, {}, true).goods.size(),
            1u);
  EXPECT_TRUE(complaints.Take().contains("Missing: x"));
}

TEST_F(ConfigLookups, AFullStarChestKeepsWhatIsTooMuch) {
  auto& config =
      Load(R"({"core": {"segmentations": [{"id": "all"}, {"id": "payers", "totalTier": [{"min": 1}]}],
      "starChests": [{"numericId": 1, "segmentationId": "all", "requiredStars": 20, "possibleRewardBundleIds": ["b"]},
                     {"numericId": 5, "segmentationId": "payers", "requiredStars": 30}]}})");
  player.ChestMinLevel = -1;  // from a damaged save
  EXPECT_EQ(config.GetCurrentStarChest()->requiredStars, 20);
  player.Tier = 1;
  EXPECT_EQ(config.GetCurrentStarChest()->requiredStars, 20);  // the chest that was begun stays
  player.ChestStars = 27;
  player.Level = 8;
  config.IncreaseStarChest();
  EXPECT_EQ(player.ChestStars, 7);
  EXPECT_EQ(player.ChestMinLevel, 8);
  EXPECT_EQ(config.GetCurrentStarChest()->requiredStars, 30);
  EXPECT_EQ(config.GetCurrentStarChest()->possibleRewardBundleIds, std::vector<std::string>{"b"});
}

TEST_F(ConfigLookups, MissionsAreThoseOfTheNextStart) {
  auto& config =
      Load(R"({"core": {"missions": [{"startLevel": 100}, {"startLevel": 0}, {"startLevel": 50}]}})");
  for (const auto [level, start] : {std::pair(0, 0), {60, 100}, {150, 100}, {50, 50}}) {
    player.Level = level;
    config.UpdateCurrentMissions();
    EXPECT_EQ(config.GetCurrentMissions()->startLevel, start) << level;
  }
}

TEST_F(ConfigLookups, HiddenTournamentsTakeThePlayerInAtOnce) {
  const StoppedClock clock(1000);
  auto& config = Load(R"({"tournaments": {
      "UserCrownRun": {"tournamentInfo": {"type": 1}, "startTimestamp": 1},
      "2": {"tournamentInfo": {"type": 2}, "startTimestamp": 1, "endTimestamp": 999},
      "UserWeeklyReachForTheStars": {"tournamentInfo": {"sharedLeague": 1, "tournament": 57}, "startTimestamp": 1000,
                                     "endTimestamp": 1000, "minLevel": 6, "isHidden": true}}})");
  EXPECT_EQ(config.Tournament(), nullptr);  // from level 6 on
  EXPECT_FALSE(config.CanShowTournament());
  player.Level = 5;
  EXPECT_FALSE(config.IsInTournament(false));
  config.CheckTournaments();
  EXPECT_EQ(player.TournamentSeen, "1_0_57");
  EXPECT_TRUE(config.IsInTournament(false));
  EXPECT_FALSE(config.IsInTournament(true));
}

TEST(FeatureLevels, ComeInIntervals) {
  const BaseIntervalConfig config{.fixedValues = {4}, .minLvlToInterval = {{10, 5}, {30, 3}}};
  EXPECT_EQ(config.LevelsWithFeature(1, 40), (std::vector{4, 10, 15, 20, 25, 30, 33, 36, 39}));
  EXPECT_EQ(config.LevelsWithFeature(0, 10, 40), (std::vector{3, 6, 9}));  // the crown run counts anew
  EXPECT_EQ(config.IntervalFor(29), 5);
  const BaseIntervalConfig once{.minLvlToInterval = {{7, 0}}};
  EXPECT_EQ(once.LevelsWithFeature(0, 20), std::vector{7});
  EXPECT_EQ(once.LevelsWithFeature(0, 20, 7), std::vector<int>());
  EXPECT_FALSE(BaseIntervalConfig().IntervalFor(3));
}

}  // namespace
}  // namespace Quorvel
