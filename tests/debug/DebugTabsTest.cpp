#include <gtest/gtest.h>

#include "core/Encryption.h"
#include "debug/commands/DebugConfigurationInfo.h"
#include "debug/DebugMenuToggler.h"
#include "debug/tabs/DebugClubTab.h"
#include "debug/tabs/DebugFTUETab.h"
#include "debug/tabs/DebugOffersTab.h"
#include "meta/offers/OffersManager.h"
#include "meta/triggers/TriggerManager.h"
#include "presentation/popups/PopupManager.h"
#include "tests/kit/MenuScene.h"

using namespace Quorvel;

namespace {

struct DebugTabsTest : testing::Test, MenuScene {
  template <class T>
  T& Show(DebugMenuTab::Type type) {
    Open(6);
    SceneObject& layer = *Instantiate("debug/DebugLayer");
    layer.Get<DebugMenuToggler>()->ToggleDebugMenu();
    auto& menu = *layer.GetBelow<DebugMenu>(true);
    menu.SwitchTab(type);
    Wait(0.1);
    return *menu.Object().GetBelow<T>(true);
  }
};

}  // namespace

TEST_F(DebugTabsTest, EachLessonHasASwitch) {
  Lookups::Progress().SetPlayedFTUEs({"FTUE_LevelOne"});
  auto& tab = Show<DebugFTUETab>(DebugMenuTab::Type::FTUE);
  Lookups::Progress().SetPlayedFTUEs({"FTUE_LevelOne"});
  tab.Refresh();
  std::vector<UiToggle*> toggles = tab.Object().AllBelow<UiToggle>(true);
  const auto on = [](const UiToggle* toggle) { return toggle->IsOn(); };
  EXPECT_GT(toggles.size(), 20u);
  ASSERT_EQ(std::ranges::count_if(toggles, on), 1);
  (*std::ranges::find_if(toggles, on))->SetOn(false);
  EXPECT_TRUE(Lookups::Progress().PlayedFTUEs().empty());
  tab.FinishAllAFTUE();
  EXPECT_EQ(Lookups::Progress().PlayedFTUEs().size(), toggles.size());
  EXPECT_TRUE(std::ranges::all_of(toggles, on));
  Picture("debug-lessons");
}

TEST_F(DebugTabsTest, TheClubPageStandsWithoutAClub) {
  auto& tab = Show<DebugClubTab>(DebugMenuTab::Type::Club);
  const SceneObject& content = *tab.Object().Find("scrollArea/content");
  EXPECT_EQ(content.Find("clubId")->Get<Label>()->Text(),
            fmt::format("ClubId: {}", DebugClubTab::DummyClubId));
  EXPECT_EQ(content.Find("currentChestInfo")->Get<Label>()->Text(), "No club chest");
  EXPECT_FALSE(content.Find("club/content/copyClubIdButton")->Get<UiButton>()->IsInteractable());
  tab.ResetCurrentChestSettings();
  tab.ShowClubChestAuto();
  EXPECT_TRUE(tab.IsActiveAndEnabled());
  Picture("debug-club");
}

TEST_F(DebugTabsTest, AnOfferIsForcedOnAPlayerAndForgotten) {
  auto& tab = Show<DebugOffersTab>(DebugMenuTab::Type::Offers);
  EXPECT_TRUE(tab.Object().AllBelow<DebugOfferInfo>(true).empty());  // as this scene begins
  Lookups::Configuration()->offers = (*Encryption::GetCheckedJsonData("gameConfiguration"))["offers"];
  Lookups::Configuration()->PrepareData();
  tab.Refresh();
  const std::vector<DebugOfferInfo*> rows = tab.Object().AllBelow<DebugOfferInfo>(true);
  ASSERT_FALSE(rows.empty());
  rows.front()->ToggleExpand();
  Wait(0.1);
  Picture("debug-offers");
  OffersManager& offers = DataFramework::Instance()->TriggerManager().Offers();
  rows.front()->Activate();
  EXPECT_FALSE(tab.IsActiveAndEnabled());  // the popup needs the room
  ASSERT_EQ(offers.GetActive().size(), 1u);
  EXPECT_EQ(offers.GetActive().front().first->id, offers.ItemsSource().front()->id);
  for (int i = 0; i < 120 && !PopupManager::Instance().GetCurrentPopup(); ++i) Step(1);
  EXPECT_TRUE(PopupManager::Instance().GetCurrentPopup());
  rows.front()->Deactivate();
  EXPECT_TRUE(offers.GetActive().empty());
}

TEST_F(DebugTabsTest, FlamesWanderWhenDevelopersSayIt) {
  auto& info = Show<DebugConfigurationInfo>(DebugMenuTab::Type::Main);
  UiSlider& slider = *info.Object().GetBelow<UiSlider>();
  for (const auto& [value, count] : {std::pair(2.5f, 2), {3.5f, 4}, {99.0f, 10}}) {
    slider.SetValue(value);
    EXPECT_EQ(Lookups::Configuration()->ActionCountToFlameMove(), count);
  }
  UiRect::Of(info.Object())->ParentRect()->SetAnchoredPosition({0, 2600});
  Picture("debug-configuration");
}
