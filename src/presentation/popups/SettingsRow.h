#pragma once

#include "engine/ui/UiImage.h"
#include "level/SettingsUI.h"

namespace Quorvel {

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
