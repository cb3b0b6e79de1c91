/*
 * Ties the menu's work to its object being active: enabling it takes the back key and brings the
 * pages up to date, disabling it gives the key back and tells the listeners. The draw luck's
 * target travels through ArtTargetValueChanged, to which the menu itself listens, so text and
 * slider follow whoever sets the value.
 */
#include "debug/DebugMenu.h"

#include "debug/commands/DebugGoodsEditor.h"
#include "engine/input/InputSystem.h"
#include "engine/platform/Device.h"

namespace Quorvel {

COMPONENT(DebugMenu, Component, FIELDS(tabs_, artTargetValueText_, artTargetValueSlider_, levelBrowser_),
          METHODS(SwitchTab, CloseDebugMenu, SetTargetValue))

bool DebugMenu::SkipAutoSync() {
  // A missing entry reads as "0" and means no; whatever else is stored means yes.
  return Engine::Current().System<Device>().Prefs().Get(AutoSyncKey, "0") != "0";
}

void DebugMenu::OnWake() {
  artTargetValueChange_ =
      ArtTargetValueChanged.Subscribe([this](double value) { OnArtTargetValueChange(value); });
  slider_ = artTargetValueSlider_->Changed.Subscribe([this](float value) { SetTargetValue(value); });
}

void DebugMenu::ToogleDebugMenu(bool active) {
  if (!active) {
    backKey_ = {};
    OnDebugMenuClose.Raise();
    return;
  }
  constexpr int aboveAll = 1'000'000;
  backKey_ = GetEngine().System<InputSystem>().ListenToBack(aboveAll, [this] {
    CloseDebugMenu();
    return true;
  });
  if (!hasBeenInitialized_) {
    // Once only, as Init subscribes each page to its button.
    for (const Handle<DebugMenuTab>& tab : tabs_) tab->Init(*this);
    hasBeenInitialized_ = true;
  }
  // Also on a page that isn't shown: the fast start reads its amount.
  if (auto* goods = Object().GetBelow<DebugGoodsEditor>(true)) goods->UpdateConsumablesDropDown();
  for (const Handle<DebugMenuTab>& tab : tabs_) tab->Refresh();
  // Below 0 no target is set, and text and slider stay as they are.
  if (artTargetValue_ >= 0) OnArtTargetValueChange(artTargetValue_);
}

void DebugMenu::SwitchTab(DebugMenuTab::Type tabToActivateType) {
  for (const Handle<DebugMenuTab>& tab : tabs_) {
    const bool isChosen = tab->TabType() == tabToActivateType;
    tab->SetChosen(isChosen);
    if (isChosen) tab->Refresh();
  }
}

void DebugMenu::InitDropDown(UiDropdown& dropdown, std::vector<std::string> options, bool haveNullOption) {
  // The empty entry shifts the others: the first option then has the value 1.
  if (haveNullOption) options.emplace(options.begin());
  dropdown.SetOptions(std::move(options));
  dropdown.SetValueQuietly(0);
}

void DebugMenu::SetTargetValue(double value) {
  // Stored before the event is raised, so a listener that asks ArtTargetValue gets the new value.
  artTargetValue_ = value;
  ArtTargetValueChanged.Raise(value);
}

void DebugMenu::OnArtTargetValueChange(double value) {
  artTargetValueText_->SetText(value >= 0 ? fmt::format("{:.2f}", value) : "  ---");
  // Quietly, as the slider's own event would call SetTargetValue again.
  artTargetValueSlider_->SetValueQuietly(static_cast<float>(value));
}

void DebugMenu::CloseDebugMenu() { Object().SetActive(false); }

void DebugMenu::CloseAbove(const Component& part) {
  if (auto* menu = part.Object().GetAbove<DebugMenu>()) menu->CloseDebugMenu();
}

}  // namespace Quorvel
