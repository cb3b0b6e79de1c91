/*
 * Drives real levels through the debug layer: what the log says while the advanced tools are on,
 * winning at a tap, and starting with a chosen luck. Each test opens a level on screen, finds the
 * menu or panel below the layer, acts on it and lets game time pass before it looks.
 */
#include <gtest/gtest.h>

#include "debug/DebugLevelPanel.h"
#include "debug/DebugMenu.h"
#include "meta/ads/PopUpCardDrawAd.h"
#include "presentation/popups/PopupManager.h"
#include "tests/level/LevelOnScreen.h"

using namespace Quorvel;
using namespace Quorvel::Testing;

TEST(LevelPanel, LogsWhatTheLevelPlaysWhileItsToolsAreOn) {
  LevelOnScreen level;
  Instantiate("debug/DebugLayer");
  int plays = 0;
  const Subscription listener =
      Log::Listen([&](const LogLine& line) { plays += line.Text == "Playing InitBoard"; });
  level.OpenLevel(4);
  level.Wait(1);
  EXPECT_EQ(plays, 0);
  // This flag is static and outlives the test, so it is set back before the expectation below, and
  // later tests begin with the tools off.
  DebugMenu::AdvancedZandrelSceneTools = true;
  level.OpenLevel(4);
  level.Wait(1);
  DebugMenu::AdvancedZandrelSceneTools = false;
  EXPECT_EQ(plays, 1);
}

// A level that a tap wins is won by the rules, and costs nothing.
TEST(LevelPanel, WinsTheLevelWithoutSpendingGold) {
  LevelOnScreen level;
  SceneObject& layer = *Instantiate("debug/DebugLayer");
  level.OpenLevel(4);
  level.Wait(1);
  const int gold = Lookups::Wallet().CountOf(GoodTypes::Gold);
  layer.GetBelow<DebugMenu>(true)->OnWinLevel.Raise();
  EXPECT_GT(level.World.TimeScale(), 1);
  // Waits in steps of a second and stops as soon as the level is ending; the limit of 120 keeps a
  // level that is never won from hanging the run.
  for (int second = 0; second < 120 && !level.Screen->IsEnding(); ++second) level.Wait(1);
  EXPECT_TRUE(level.Screen->IsEnding());
  EXPECT_GE(Lookups::Wallet().CountOf(GoodTypes::Gold), gold);
  level.Wait(0.1);
  EXPECT_EQ(level.World.TimeScale(), 1);
}

// Else it would wait for ever before the offer of cards for an ad.
TEST(LevelPanel, PlaysOnWhenAnAdIsOfferedForNewCards) {
  LevelOnScreen level;
  SceneObject& layer = *Instantiate("debug/DebugLayer");
  level.OpenLevel(4);
  level.Wait(3);
  PopupManager::Instance().ShowPopup<PopUpCardDrawAd>(std::make_shared<PopUpCardDrawAdData>());
  layer.GetBelow<DebugLevelPanel>(true)->WinLevel();
  level.Wait(1);
  // The panel must close the offer itself, as nobody here answers it.
  EXPECT_FALSE(PopupManager::Instance().GetCurrentPopup());
  for (int second = 0; second < 120 && !level.Screen->IsEnding(); ++second) level.Wait(1);
  EXPECT_TRUE(level.Screen->IsEnding());
}

TEST(LevelPanel, StartsLevelsWithTheChosenLuckAndShowsTheGaugeOnRequest) {
  LevelOnScreen level;
  SceneObject& layer = *Instantiate("debug/DebugLayer");
  level.OpenLevel(4);
  level.Wait(1);
  auto& panel = *layer.GetBelow<DebugLevelPanel>(true);
  // The target comes before StartLevel, since the check reads it from the rules of the level
  // started after it.
  layer.GetBelow<DebugMenu>(true)->SetTargetValue(0.25);
  panel.StartLevel(5);
  EXPECT_EQ(level.Rules().DrawLuck().TargetValue, 0.25);

  DebugMenu::AdvancedZandrelSceneTools = true;
  SceneObject& gauge = layer.GetBelow<View::ArtIndicator>(true)->Object();
  level.Wait(0.1);
  EXPECT_FALSE(gauge.IsActive()) << "it changes what is dealt";
  panel.Object().Find("panel/artIndicatorToggle")->Get<UiToggle>()->SetOn(true);
  level.Wait(0.1);
  EXPECT_TRUE(gauge.IsActive());
  DebugMenu::AdvancedZandrelSceneTools = false;
}
