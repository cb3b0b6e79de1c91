#pragma once

#include "engine/text/Label.h"
#include "engine/ui/UiControl.h"
#include "engine/ui/UiImage.h"

namespace Quorvel {

// An entry of a list of choices.
class SettingsItem : public Component {
  COMPONENT_BODY(SettingsItem)
 public:
  Label* ButtonTextField() const { return buttonTextField_.Get(); }
  void UpdateContent(std::string buttonText, std::function<void()> buttonAction);  // once

 private:
  Handle<Label> buttonTextField_;
  Handle<UiButton> button_;
  Subscription clicks_;
};

class LanguageItem : public SettingsItem {
  COMPONENT_BODY(LanguageItem)
 public:
  void SetChosen(bool isChosen) { chosenMark_->SetActive(isChosen); }

 private:
  Handle<SceneObject> chosenMark_;
};

// An entry of the settings: a sign, its words, and a switch or an arrow that says what a tap does.
class SettingsRow : public SettingsItem {
  COMPONENT_BODY(SettingsRow)
 public:
  void Show(std::string text, std::string_view sign, std::optional<bool> isOn);

 private:
  Handle<UiImage> sign_;
  Handle<SceneObject> arrow_, on_, off_;
};

}  // namespace Quorvel
