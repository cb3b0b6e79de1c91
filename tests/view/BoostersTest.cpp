/*
 * Shows a booster on a board whose player may skip the animation, clicks the skip button, and
 * checks that the cut leaves no trace. The scene comes from small templates and one clip that the
 * test writes itself, and `Expert` supplies the player facts and skip settings. The rewards area
 * is compared before, during and after the show, by its number of children and by whether the
 * underlay is active.
 */
#include <gtest/gtest.h>

#include "commands/time/AnimationSkip.h"
#include "core/services/PlayerFacts.h"
#include "core/services/SkipSettings.h"
#include "tests/kit/TemplateFolder.h"
#include "view/board/BoardView.h"

using namespace Quorvel;
using namespace Quorvel::View;

namespace {

struct Expert : IPlayerFacts, ISkipSettings {
  int LevelIndex() const override { return 100; }
  bool CanSkipStreakAnimation() const override { return true; }
  std::optional<float> SkipSpeed(SkipType) const override { return {}; }
  std::optional<int> AnimationSkipMinLevel() const override { return {}; }
  // Both services wrap this same object, so the `Expert` has to outlive the scene that may ask for
  // them.
  Service<IPlayerFacts> ProvidedFacts{*this};
  Service<ISkipSettings> ProvidedSettings{*this};
};

}  // namespace

TEST(Boosters, AreShownShortlyOnceThePlayerSkipsThem) {
  Expert expert;
  TemplateFolder assets;
  assets.Write("data/AssetProvider",
               R"({ "class": "AssetProvider", "set": { "winstreakJugglingBoosterBlueprint": "Booster" } })");
  assets.Write("templates/Booster", "{}");
  assets.Write("templates/Skip", R"({ "class": "AnimationSkip",
      "children": [ { "name": "skipButton", "class": "UiButton" } ] })");
  assets.Write("templates/Board", R"({ "class": "BoardView", "set": { "assetProvider": "AssetProvider" },
      "children": [ { "name": "anchor" }, { "name": "rewardsArea", "class": "WinStreakRewardsAreaView", "children": [
        { "name": "animatorJuggle", "active": false, "animator": "Underlay" },
        { "name": "animatorClouds", "active": false, "animator": "Underlay" },
        { "name": "rewardsPositions", "children": [ { "name": "slot" } ] } ] } ] })");
  assets.Write("clips/Underlay",
               R"({ "start": "Rest", "go": { "showThin": "Rest", "showThicc": "Rest", "close": "Rest" },
      "states": { "Rest": {} } })");
  // The button lives in a template of its own, outside the board, so a click reaches the animation
  // only through shared state.
  SceneObject& button = *Instantiate("Skip")->Find("skipButton");
  Log::SetEcho(false);  // about all the pictures that it has no use for
  auto& board = *Instantiate("Board")->Get<BoardView>();
  Log::SetEcho(true);
  auto& rewards = *board.Object().Find("rewardsArea");
  const SceneObject& underlay = *rewards.Find("animatorJuggle");
  // Counted before the show, because the booster is recognised merely as one child more than the
  // template brought along.
  const std::size_t parts = rewards.ChildCount();
  const auto wait = [&](int frames) {
    for (int i = 0; i < frames; ++i) assets.World.Step(1.0 / 60);
  };

  auto booster = std::make_shared<Result::ShowBooster>();
  booster->totalCount = 1;
  board.StartRoutine(board.Show(booster));
  wait(20);
  EXPECT_TRUE(button.IsActive());
  EXPECT_EQ(rewards.ChildCount(), parts + 1);
  EXPECT_TRUE(underlay.ActiveSelf());
  button.Get<UiButton>()->Click();
  wait(3);
  EXPECT_EQ(rewards.ChildCount(), parts);
  EXPECT_FALSE(underlay.ActiveSelf());
  wait(140);
  // The flag is static and would outlast this test. Some 2.3 seconds after the click it must be
  // down again.
  EXPECT_FALSE(BoardLayout::SkipStreakRewardsAnimation) << "the next streak is shown again";
}
