#include "debug/DebugMenu.h"

#include "engine/input/InputSystem.h"
#include "engine/platform/Device.h"

namespace Quorvel {

bool DebugMenu::SkipAutoSync() {
  return Engine::Current().System<Device>().Prefs().Get(AutoSyncKey, "0") != "0";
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
    for (const Handle<DebugMenuTab>& tab : tabs_) tab->Init(*this);
    hasBeenInitialized_ = true;
  }
  for (const Handle<DebugMenuTab>& tab : tabs_) tab->Refresh();
}

void DebugMenu::SwitchTab(DebugMenuTab::Type tabToActivateType) {
  for (const Handle<DebugMenuTab>& tab : tabs_) {
    const bool isChosen = tab->TabType() == tabToActivateType;
    tab->SetChosen(isChosen);
    if (isChosen) tab->Refresh();
  }
}

void DebugMenu::CloseDebugMenu() { Object().SetActive(false); }

COMPONENT(DebugMenu, Component, FIELDS(tabs_), METHODS(SwitchTab, CloseDebugMenu))

}  // namespace Quorvel
