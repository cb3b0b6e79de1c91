#include "ui/widgets/SettingsItem.h"

#include "engine/render/SpriteLibrary.h"

namespace Quorvel {

COMPONENT(SettingsItem, Component, FIELDS(buttonTextField_, button_))
COMPONENT(LanguageItem, SettingsItem, FIELDS(chosenMark_))
COMPONENT(SettingsRow, SettingsItem, FIELDS(sign_, arrow_, on_, off_))

void SettingsItem::UpdateContent(std::string buttonText, std::function<void()> buttonAction) {
  buttonTextField_->SetText(std::move(buttonText));
  clicks_ = button_->Clicked.Subscribe(std::move(buttonAction));
}

void SettingsRow::Show(std::string text, std::string_view sign, std::optional<bool> isOn) {
  ButtonTextField()->SetText(std::move(text));
  sign_->SetSprite(GetEngine().System<SpriteLibrary>().Get(std::string(sign)));
  arrow_->SetActive(!isOn);
  on_->SetActive(isOn == true);
  off_->SetActive(isOn == false);
}

}  // namespace Quorvel
