#include "ui/map/LuckyWheelContainer.h"

#include "core/services/Localization.h"
#include "ui/map/MapsPage.h"

namespace Quorvel {

COMPONENT(LuckyWheelContainer, FreezableContainer, FIELDS(containerButton_, timeLeftText_, buttonImage_))

void LuckyWheelContainer::Fill(const LuckyWheelOnMap& wheel) {
  LoadIcon(wheel.Icon, buttonImage_);
  timeLeftText_->SetEnd(wheel.End);
  if (!wheel.End) timeLeftText_->Object().Get<Label>()->SetText(Translate("button_claim"));
}

void LuckyWheelContainer::OnClick(std::function<void()> afterAction) {
  FeatureContainer::OnClick([maps = Handle<MapsPage>(Maps()), afterAction = std::move(afterAction)] {
    if (maps) maps->Refresh();
    if (afterAction) afterAction();
  });
}

}  // namespace Quorvel
