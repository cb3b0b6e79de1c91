#include "presentation/popups/SettingsRow.h"

#include "engine/render/SpriteLibrary.h"

namespace Quorvel {

COMPONENT(SettingsRow, SettingsItem, FIELDS(sign_, arrow_, on_, off_))

void SettingsRow::Show(std::string text, std::string_view sign, std::optional<bool> isOn) {
  ButtonTextField()->SetText(std::move(text));
  sign_->SetSprite(GetEngine().System<SpriteLibrary>().Get(std::string(sign)));
  arrow_->SetActive(!isOn);
  on_->SetActive(isOn == true);
  off_->SetActive(isOn == false);
}

}  // namespace Quorvel
