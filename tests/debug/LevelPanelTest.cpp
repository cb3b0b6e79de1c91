#include <gtest/gtest.h>

#include "debug/DebugLevelPanel.h"
#include "debug/DebugMenu.h"
#include "tests/level/LevelOnScreen.h"

using namespace Quorvel;
using namespace Quorvel::Testing;

// A level that a tap wins is won by the rules, and costs nothing.
TEST(LevelPanel, WinsTheLevelWithoutSpendingGold) {
  LevelOnScreen level;
  SceneObject& layer = *Instantiate("debug/DebugLayer");
  level.OpenLevel(4);
  level.Wait(1);
  const int gold = Lookups::Wallet().CountOf(GoodTypes::Gold);
  layer.GetBelow<DebugMenu>(true)->OnWinLevel.Raise();
  EXPECT_GT(level.World.TimeScale(), 1);
  for (int second = 0; second < 120 && !level.Screen->IsEnding(); ++second) level.Wait(1);
  EXPECT_TRUE(level.Screen->IsEnding());
  EXPECT_GE(Lookups::Wallet().CountOf(GoodTypes::Gold), gold);
  level.Wait(0.1);
  EXPECT_EQ(level.World.TimeScale(), 1);
}
