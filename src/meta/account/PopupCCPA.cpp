#include "meta/account/PopupCCPA.h"

#include "backend/DeploymentSettings.h"
#include "engine/Engine.h"
#include "engine/platform/Device.h"
#include "player/UserDataBehaviour.h"
#include "player/UserProgress.h"

namespace Quorvel {

COMPONENT(PopupCCPA, PopupBase, FIELDS(switchON_, switchOFF_), METHODS(UpdateChoise, OnOkayButtonPressed))
COMPONENT(CCPALink, Component, FIELDS(), METHODS(OnPointerClick))

bool PopupCCPA::StoredChoice() const {
  const auto* player = GetEngine().FindFirst<UserDataBehaviour>(true);
  return !player || player->Progress().CCPAOptted.Value();
}

void PopupCCPA::SetData(const PopupData& popupData) {
  PopupBase::SetData(popupData);
  isOptted_ = StoredChoice();
  Show();
}

void PopupCCPA::Show() {
  switchON_->SetActive(isOptted_);
  switchOFF_->SetActive(!isOptted_);
}

void PopupCCPA::UpdateChoise() {
  isOptted_ = !isOptted_;
  Show();
}

void PopupCCPA::OnOkayButtonPressed() {
  if (!MayClose()) return;
  if (auto* player = GetEngine().FindFirst<UserDataBehaviour>(true))
    player->Progress().CCPAOptted.SetValue(isOptted_);
  OnCloseButtonClicked();
}

void CCPALink::OnPointerClick() {
  GetEngine().System<Device>().OpenAddress(DeploymentSettings::Get().PrivacyPage + "#subSection011");
}

}  // namespace Quorvel
