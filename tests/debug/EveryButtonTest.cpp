#include <gtest/gtest.h>

#include "core/Encryption.h"
#include "debug/DebugMenuToggler.h"
#include "presentation/popups/PopupManager.h"
#include "tests/kit/MenuScene.h"

using namespace Quorvel;

namespace {

// Whoever looks for a fault taps everything, also twice and also where there is nothing to work on.
struct EveryButtonTest : testing::TestWithParam<int>, MenuScene {
  void HaveEverythingConfigured() {
    const Json whole = *Encryption::GetCheckedJsonData("gameConfiguration");
    GameConfigurationWrapper& configuration = *Lookups::Configuration();
    configuration.events = whole["events"];
    configuration.microEvents = whole["microEvents"];
    configuration.offers = whole["offers"];
    configuration.PrepareData();
    DataFramework::Instance()->EventManager().ParseEvents();
  }
  void ClosePopups() {
    for (int i = 0; i < 20; ++i) {
      PopupBase* popup = PopupManager::Instance().GetCurrentPopup();
      if (!popup) return;
      PopupManager::Instance().Hide(popup);
      Step(30);
    }
  }
};

}  // namespace

TEST_P(EveryButtonTest, WorksTwiceOnEachPage) {
  Open(GetParam());
  HaveEverythingConfigured();
  auto& layer = *Instantiate("debug/DebugLayer")->Get<DebugMenuToggler>();
  DebugMenu& menu = *layer.Object().GetBelow<DebugMenu>(true);
  menu.Object().SetActive(true);
  Step(2);
  // They quit, take seconds, and report themselves.
  const std::set<std::string> leftOut{"clearIdentity", "sampleAllLevelsForDraws", "forceOnLowMemory"};
  for (const Handle<DebugMenuTab>& tab : menu.Tabs()) {
    std::vector<Handle<UiControl>> controls;
    menu.SwitchTab(tab->TabType());
    for (UiControl* control : tab->Object().AllBelow<UiControl>(true)) controls.emplace_back(control);
    for (const Handle<UiControl>& control : controls) {
      for (int time = 0; time < 2 && control && !leftOut.contains(control->Object().Name()); ++time) {
        SCOPED_TRACE(control->Object().Path());
        menu.Object().SetActive(true);
        menu.SwitchTab(tab->TabType());
        Step(1);
        if (!control || !control->IsInteractable()) break;
        if (auto* button = dynamic_cast<UiButton*>(control.Get())) button->Click();
        if (auto* toggle = dynamic_cast<UiToggle*>(control.Get())) toggle->SetOn(!toggle->IsOn());
        Step(5);
        ClosePopups();
      }
    }
  }
  EXPECT_FALSE(World.IsQuitting());
}
INSTANTIATE_TEST_SUITE_P(NewAndFarAlong, EveryButtonTest, testing::Values(0, 60));
