#include "debug/DebugMenuTab.h"

#include "core/Assert.h"
#include "debug/DebugMenu.h"

namespace Quorvel {

ENUM(DebugMenuTab::Type, Main, Consumables, Localization, FTUE, Offers, Segmentation, QuorvelEvents, Club,
     Experiments, MicroEvents)
// A page that stands alone, as when it is looked at, has no button.
COMPONENT(DebugMenuTab, Component, FIELDS(type_, (tabButton_, MayBeUnbound)))

void DebugMenuTab::Init(DebugMenu& debugMenu) {
  debugMenu_ = &debugMenu;
  Assert::IsNotNull(tabButton_);
  if (!tabButton_) return;
  choice_ = tabButton_->Changed.Subscribe([this](bool isOn) {
    if (isOn) Menu()->SwitchTab(type_);
  });
}

void DebugMenuTab::SetChosen(bool isChosen) {
  Object().SetActive(isChosen);
  if (tabButton_) tabButton_->SetOnQuietly(isChosen);
}

}  // namespace Quorvel
