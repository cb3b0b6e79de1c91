#pragma once

#include "engine/text/Label.h"
#include "engine/ui/UiImage.h"
#include "ui/widgets/Button.h"

namespace Quorvel {

// A fresh flow for each tap.
using YieldAction = std::function<Routine()>;

// A button that is locked, and shows a spinner, while its action runs. The action goes on when the button is
// hidden or destroyed meanwhile; however it ends, the button is free again, unless it is meant to stay
// locked.
class YieldButton : public Button {
  COMPONENT_BODY(YieldButton)
 public:
  void SetYieldListener(YieldAction yieldAction, bool unlockAfterAction = true);  // in place of the last one
  void ClearYieldListener() { listener_.End(); }
  void SetText(const std::string& text);

  bool IsYielding() const { return isYielding_; }
  void SetIsYielding(bool isYielding);
  bool CanBeUnlockedAfterYield = true;

  const SpriteRef& ButtonEnabledSprite() const { return buttonEnabledSprite_; }
  void SetButtonEnabledSprite(SpriteRef sprite);
  bool IgnoreDisabledSprite() const { return ignoreDisabledSprite_; }
  void SetIgnoreDisabledSprite(bool ignores) { ignoreDisabledSprite_ = ignores; }

  void SetInteractable(bool interactable) override;
  bool IsInteractable() const override;

 protected:
  void OnWake() override;
  void ShowState(ControlState state, bool atOnce) override;

 private:
  void TakeEnabledSprite();
  static Routine Yield(Handle<YieldButton> button, YieldAction action, bool unlockAfterAction);

  SpriteRef buttonDisabledSprite_, buttonEnabledSprite_;
  bool ignoreDisabledSprite_ = false;
  Handle<SceneObject> yieldIndicatorGO_;
  Handle<UiImage> buttonImage_;
  Handle<Label> buttonText_;
  Subscription listener_;
  bool isYielding_ = false;
};

}  // namespace Quorvel
