#include <gtest/gtest.h>

#include "base/Random.h"
#include "meta/battlepass/BattlePass.h"
#include "meta/battlepass/BattlePassManager.h"
#include "meta/battlepass/BattlePassSetting.h"
#include "meta/events/ParsedQuorvelEvents.h"
#include "player/Grant.h"
#include "tests/kit/game/TestPlayer.h"

using namespace Quorvel;

namespace {

// Three levels and a final reward on both tracks. Each bundle holds a gold of its own, so that the wallet
// tells which ones were paid.
struct PassPlayer : TestPlayer {
  PassPlayer() {
    const auto pass = std::make_shared<BattlePass>();
    pass->type = EventTypes::BattlePass;
    pass->id = "pass";
    pass->numericId = 3;
    pass->firstTryMultiplier = 10;
    pass->secondTryMultiplier = 5;
    pass->hardLevelMultiplier = 2;
    pass->pointsRequired = {10, 20, 30};
    pass->goldenPassBundleId = "golden";
    pass->RewardsFreeBundlePrefix = "free";
    pass->RewardsPaidBundlePrefix = "paid";
    pass->finalRewardBundleFree = "freeEnd";
    pass->finalRewardBundle = "paidEnd";
    const char* ids[] = {"free00", "free01", "free02",  "freeEnd", "paid00",
                         "paid01", "paid02", "paidEnd", "golden"};
    for (int i = 0; i < 9; ++i) {
      Config.bundles.push_back(
          std::make_shared<Bundle>(Bundle{.id = ids[i], .goods = {{GoodTypes::Gold, 1 << i}}}));
    }
    Config.PrepareData();
    Pass = pass;
    Events.Add(pass);
    pass->OnParsed(Config);
    State().Assign(*pass);
    State().Activate(*pass, Placements::None, "Test");
  }
  BattlePassSetting& State() { return *Progress().BattlePass; }
  BattlePassManager Rules() { return BattlePassManager(Progress()); }
  int Gold() { return Consumables().CountOf(GoodTypes::Gold); }

  ParsedQuorvelEvents Events;
  std::shared_ptr<const BattlePass> Pass;
};

}  // namespace

TEST(BattlePass, CountsPointsIntoLevels) {
  const struct {
    int Level, Points, Added, ThenLevel, ThenPoints;
    bool IsBeyondTheLast;
  } cases[] = {
      {1, 0, 35, 3, 5, false},  // 10 and 20 complete the first two
      {3, 25, 10, 4, 5, false},
      {3, 25, 40, 4, 35, true},  // what is left reaches the last level's price again
      {1, 0, 9, 1, 9, false},
  };
  for (const auto& c : cases) {
    PassPlayer player;
    player.State().CurrentLevel.SetValue(c.Level);
    player.State().CollectedPoints.SetValue(c.Points);
    player.Rules().AddCollectedPoints(c.Added);
    EXPECT_EQ(player.State().CurrentLevel.Value(), c.ThenLevel) << c.Added;
    EXPECT_EQ(player.State().CollectedPoints.Value(), c.ThenPoints) << c.Added;
    EXPECT_EQ(player.State().UnlockedFinalLevel.Value(), c.IsBeyondTheLast) << c.Added;
  }
  EXPECT_EQ(PassPlayer().Rules().CalculatePoints(1, false), 10);
  EXPECT_EQ(PassPlayer().Rules().CalculatePoints(4, true), 10) << "a later try, twice for a hard level";
}

// However the player plays, buys and collects: when the pass is over, he has each reward that he earned once.
TEST(BattlePass, PaysEachEarnedRewardOnce) {
  for (int seed = 0; seed < 200; ++seed) {
    Random random(seed);
    PassPlayer player;
    int owed = 0;
    for (int step = random.Next(40); step > 0; --step) {
      switch (random.Next(4)) {
        case 0:
          player.Rules().AddCollectedPoints(random.Next(15));
          break;
        case 1:
          if (random.Next(5) == 0) Grant(*player.Config.GetBundleById("golden"), "Shop", "Shop");
          break;
        default:
          (void)player.Rules().Claim(random.Next(6), random.Next(2) == 0);
      }
    }
    const int reached = player.State().CurrentLevel.Value();
    for (int level = 1; level <= 4; ++level) {
      const bool isEarned = level < reached || (level == 4 && reached == 4);
      if (isEarned) owed += 1 << (level - 1);
      if (isEarned && player.State().IsGolden.Value()) owed += 1 << (level + 3);
    }
    const Bundle left = player.State().GetUncollectedRewards();
    const int* gold = left.goods.Find(GoodTypes::Gold);
    const int earned = (player.Gold() + (gold ? *gold : 0)) % 256;  // the golden pass itself brings 256
    EXPECT_EQ(earned, owed) << seed;
  }
}
