#include <gtest/gtest.h>

#include "core/services/DeveloperTools.h"
#include "debug/commands/DebugGoodsEditor.h"
#include "debug/commands/DebugProgressCommands.h"
#include "debug/DebugMenuToggler.h"
#include "debug/segments/SegmentReport.h"
#include "player/configuration/GameConfigBehaviour.h"
#include "player/UserDataBehaviour.h"
#include "tests/kit/MenuScene.h"

using namespace Quorvel;

namespace {

struct DebugMenuTest : testing::Test, MenuScene {
  DebugMenuTest() : Layer(*Instantiate("debug/DebugLayer")->Get<DebugMenuToggler>()) {}
  DebugMenu& Menu() { return *Layer.Object().GetBelow<DebugMenu>(true); }
  template <class T>
  T& Commands() {
    return *Menu().Object().GetBelow<T>(true);
  }
  DebugMenuToggler& Layer;
};

}  // namespace

TEST_F(DebugMenuTest, OpensAboveTheGameAndClosesWithTheBackKey) {
  Open(6);
  Picture("debug-button");
  Layer.ToggleDebugMenu();
  Wait(0.1);
  EXPECT_TRUE(Menu().IsActiveAndEnabled());
  Picture("debug-menu");
  World.System<InputSystem>().PressBack();
  EXPECT_FALSE(Menu().IsActiveAndEnabled());
  Layer.ToggleDebugMenu();
  Layer.ToggleDebugMenu();
  EXPECT_FALSE(Menu().IsActiveAndEnabled());
}

TEST_F(DebugMenuTest, TheFastStartGivesPlentyOfGoldWhateverWasLookedAtBefore) {
  Open(6);
  for (const auto& [good, closes] : {std::pair{"Wildcard", true}, {"Wildcard", false}, {"Gold", true}}) {
    Lookups::Wallet()[GoodTypes::Gold].SetValue(5000);
    Layer.ToggleDebugMenu();
    Menu().SwitchTab(DebugMenuTab::Type::Consumables);
    auto& goods = Commands<DebugGoodsEditor>();
    const auto& names = goods.Object().GetBelow<UiDropdown>()->Options();
    goods.OnChosen(static_cast<int>(std::ranges::find(names, good) - names.begin()));
    Menu().SwitchTab(DebugMenuTab::Type::Main);
    for (int i = 0; closes && i < 2; ++i) Layer.ToggleDebugMenu();
    Commands<DebugProgressCommands>().FastStart();
    EXPECT_EQ(Lookups::Wallet().CountOf(GoodTypes::Gold), 99999) << good << closes;
  }
}

// The field holds the number that players read, the save counts from 0. What a typing error would store is
// refused.
TEST_F(DebugMenuTest, MovesThePlayerWithoutPayingForTheWay) {
  Open(6);
  auto& commands = Commands<DebugProgressCommands>();
  const int gold = Lookups::Wallet().CountOf(GoodTypes::Gold);
  commands.UnlockLevelsUntil(8);
  Wait(2);
  EXPECT_EQ(Lookups::Progress().LevelIndex(), 7);
  EXPECT_EQ(Lookups::Progress().Stars.Value(), 7);
  commands.SetStarsUntil(10);
  EXPECT_EQ(Lookups::Progress().Stars.Value(), 27);
  for (const int wrong : {0, -3}) {
    commands.UnlockLevelsUntil(wrong);
    commands.SetStarsUntil(wrong);
  }
  Wait(2);
  EXPECT_EQ(Lookups::Progress().LevelIndex(), 9);
  EXPECT_EQ(Lookups::Wallet().CountOf(GoodTypes::Gold), gold);
}

TEST_F(DebugMenuTest, ANewPlayerWhoIsMovedOnHasTheGoldThatAllBeginWith) {
  Open(0, 0);
  Lookups::Progress().SetPlayedFTUEs({});
  Commands<DebugProgressCommands>().UnlockLevelsUntil(40);
  EXPECT_EQ(Lookups::Wallet().CountOf(GoodTypes::Gold), Lookups::Config().StartGold());
}

// Nobody is asked which game to keep, and the servers' copy doesn't come back.
TEST_F(DebugMenuTest, WhoeverIsSentBackStaysThere) {
  Open(60);
  UserDataBehaviour& player = Lookups::UserData();
  const auto sync = [&] {
    std::optional<UserDataBehaviour::SyncProgressResult> result;
    player.SyncWithServer([&](auto heard) { result = heard; }, true, false);
    Wait(1);
    EXPECT_EQ(result, UserDataBehaviour::SyncProgressResult::Success);
  };
  sync();
  for (const int level : {5, 1}) {
    Commands<DebugProgressCommands>().UnlockLevelsUntil(level);
    Wait(1);
    sync();
    EXPECT_EQ(player.Progress().LevelIndex(), level - 1);
  }
}

TEST_F(DebugMenuTest, TellsOthersThroughItsServiceWhileItIsThere) {
  auto* tools = Service<IDeveloperTools>::Get();
  ASSERT_TRUE(tools);
  tools->SetConsoleVisible(true);
  Log::Message("a line <b>with</b> signs");
  Wait(0.1);
  EXPECT_TRUE(DebugConsoleHelper::IsVisible());
  Look("debug-console");
  Layer.Object().Destroy();
  Wait(0.1);
  EXPECT_FALSE(Service<IDeveloperTools>::Get());
  EXPECT_FALSE(DebugConsoleHelper::IsVisible());
}

TEST_F(DebugMenuTest, SetsAnyGoodToWhatWasTyped) {
  Open(6, 1200);
  Layer.ToggleDebugMenu();
  Menu().SwitchTab(DebugMenuTab::Type::Consumables);
  auto& goods = Commands<DebugGoodsEditor>();
  goods.SetGoldTo(1000);
  EXPECT_EQ(Lookups::Wallet().CountOf(GoodTypes::Gold), 1000);
  goods.OnChosen(static_cast<int>(GoodTypes::Undo));
  goods.SetGoldTo(7);
  EXPECT_EQ(Lookups::Wallet().CountOf(GoodTypes::Undo), 7);
  EXPECT_EQ(Lookups::Wallet().CountOf(GoodTypes::Gold), 1000);
}

TEST_F(DebugMenuTest, ReportsWhyThePlayerFitsAGroup) {
  Open(10);
  const auto configuration = Lookups::Configuration();
  SegmentationData& group = configuration->core.segmentations.emplace_back();
  group.id = "tested";
  group.level = {{{1, 5}}, {{10, {}}}};
  group.countries = IdRange{{"XX", "YY"}, true};
  const std::string report = FillSegmentations("tested");
  EXPECT_TRUE(report.starts_with("Segmentations:\n- level [1-5,10-null]: True\n- levelsLast1d []: Not set\n"))
      << report;
  EXPECT_TRUE(report.contains("- countries [XX,YY]: True\n")) << report;
  Lookups::Progress().SetOldLevelIndex(9);
  EXPECT_TRUE(FillSegmentations("tested").contains("- level [1-5,10-null]: False\n"));
  const std::string none = FillSegmentations("unknown");
  EXPECT_EQ(std::ranges::count(none, '\n'), 30);
  EXPECT_FALSE(none.contains("True") || none.contains("False"));
}
