#pragma once

#include "engine/ui/UiImage.h"

namespace Quorvel {

enum class OptionType { Facebook, Music, Sound, Info, Quit, SettingsClose };

// Lets the button beside it switch the music or the sounds, or open the settings.
class InterfaceOptionButton : public Component {
  COMPONENT_BODY(InterfaceOptionButton)
 public:
  virtual void OnPressed();
  OptionType Type() const { return type_; }
  bool Active() const { return active_; }
  void SetActive(bool isActive);

 private:
  OptionType type_ = OptionType::Info;
  bool active_ = true;
};

// The same with a picture for each state.
class InterfaceOptionToggle : public InterfaceOptionButton {
  COMPONENT_BODY(InterfaceOptionToggle)
 public:
  void OnPressed() override;
  bool IsToggleOn() const { return isToggleOn_; }
  void SetIsToggleOn(bool isOn);

 protected:
  void OnEnabled() override { UpdateState(); }

 private:
  void UpdateState();
  Handle<UiImage> offIcon_, onIcon_;
  bool isToggleOn_ = false;
};

}  // namespace Quorvel
