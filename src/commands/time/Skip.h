#pragma once

#include "core/types/SkipType.h"
#include "engine/ui/UiControl.h"

namespace Quorvel {

// The base of the buttons that a player shortens long animations with. They are hidden until a sequence
// offers them.
class Skip : public Component {
  COMPONENT_BODY(Skip)
 public:
  void DisableButton() { ShowButton(false); }

 protected:
  void OnWake() override;
  virtual void OnClicked();  // runs the action, then hides the button
  void ShowButton(bool isShown);

  Handle<UiButton> skipButton_;
  SkipType skipType_ = SkipType::LevelEnd;
  std::function<void()> skipAction_;

 private:
  Subscription clicks_;
};

}  // namespace Quorvel
