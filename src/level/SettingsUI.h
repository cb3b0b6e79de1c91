#pragma once

#include "commands/CommandQueue.h"
#include "engine/text/Label.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/UiControl.h"

namespace Quorvel {

// The level's settings panel: a button that unfolds others above a dark background, where a tap closes it.
// Tutorials pause while it is open.
class SettingsUI : public Component {
  COMPONENT_BODY(SettingsUI)
 public:
  bool IsOpen() const { return isOpen_; }
  void SetIsOpen(bool isOpen);
  void Reset();  // closed at once; a paused tutorial stays so

  UiButton* SettingsButton() const { return settingsButton_.Get(); }
  const std::vector<Handle<UiButton>>& Buttons();  // without the one that unfolds them

  void OnSettingsButtonClicked() { SetIsOpen(!isOpen_); }
  // While the panel folds up the background is still there: a tap would begin that anew.
  void OnBackgroundClicked() {
    if (isOpen_) SetIsOpen(false);
  }

 protected:
  void OnFrame() override;

 private:
  void Fold();

  Handle<Canvas> canvasPanel_;  // lies above the rest of the screen while the panel is open
  Handle<SceneObject> buttonsContainer_, screenFadingObject_;
  Handle<UiButton> settingsButton_, uiBlockingScreenButton_;
  Handle<CanvasGroup> uiBlockingScreenCG_;
  Handle<UiRect> fadeEffect_;  // sweeps in from the right
  float scaleTime_ = 0.1f, scaleDelay_ = 0.03f, fadeTime_ = 0.3f;

  std::vector<Handle<UiButton>> buttons_;
  std::unique_ptr<CommandQueue> animationQueue_;
  bool isOpen_ = false;
};

// Opens the settings, on any screen.
class SettingsButton : public Component {
  COMPONENT_BODY(SettingsButton)
 public:
  void OnClick();
};

}  // namespace Quorvel
