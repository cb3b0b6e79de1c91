#pragma once

#include "engine/ui/UiControl.h"

namespace Quorvel {

enum class ButtonTag { Default, MenuBar, None };

// The game's button: tells analytics about each tap.
class Button : public UiButton {
  COMPONENT_BODY(Button)
 public:
  ButtonTag Tag() const { return tag_; }
  void OnPointerClick(const PointerEvent& event) override;

 private:
  ButtonTag tag_ = ButtonTag::Default;
};

class Toggle : public UiToggle {
  COMPONENT_BODY(Toggle)
 public:
  void OnPointerClick(const PointerEvent& event) override;
};

}  // namespace Quorvel
