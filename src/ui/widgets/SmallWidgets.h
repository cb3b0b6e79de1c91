#pragma once

#include "core/services/Audio.h"
#include "engine/template/Template.h"
#include "engine/text/Label.h"
#include "engine/ui/UiControl.h"

namespace Quorvel {

// The sound of a tap on the button beside it.
class ButtonSoundProvider : public Component, public PointerClickHandler {
  COMPONENT_BODY(ButtonSoundProvider)
 public:
  void OnPointerClick(const PointerEvent& event) override;

 protected:
  void OnWake() override;

 private:
  SoundEffectType buttonSound_{};
};

// Shows an effect where its object is pressed. It has to destroy itself.
class TapEffect : public Component, public PointerDownHandler {
  COMPONENT_BODY(TapEffect)
 public:
  void OnPointerDown(const PointerEvent& event) override;

 private:
  TemplateRef effect_;
};

// Lets a button grow and move up on tall screens: not at all at 9:16, fully at 6:13 and beyond.
class ButtonScaleAspect : public Component {
  COMPONENT_BODY(ButtonScaleAspect)
 public:
  static constexpr float DefaultRatio = 0.5625f;
  static constexpr float MinRatioAsIPhoneX = 0.46182266f;
  void Rescale();

 private:
  Handle<UiRect> button_;
  Handle<SceneObject> safeAreaChild_;  // the rectangle above its parent has the screen's shape
  float defaultScale_ = 1, maxScale_ = 1, defaultAnchorValue_ = 0, maxAnchorValue_ = 0;
};

// A text that a button copies. What is copied is without the words around it.
class CopyTextBehaviour : public Component {
  COMPONENT_BODY(CopyTextBehaviour)
 public:
  void UpdateText(const std::string& text, std::string_view format = {});

 protected:
  void OnWake() override;

 private:
  Handle<Label> textField_;
  Handle<UiButton> copyButton_;
  Handle<SceneObject> copiedMark_;  // seen for a moment
  std::string text_;
  Subscription click_;
  RoutineHandle marking_;

  void Copy();
  Routine Mark();
};

// Keeps room in a layout only for those elements whose reference object is active.
class LayoutGroupSizeController : public Component {
  COMPONENT_BODY(LayoutGroupSizeController)
 public:
  struct ResizableLayoutElement {
    Handle<UiRect> resizableTransform;
    Handle<SceneObject> resizeReferenceGO;
    glm::vec2 BaseSize{0};
  };

 protected:
  void OnWake() override;
  void OnFrame() override;

 private:
  std::vector<ResizableLayoutElement> elements_;
};

}  // namespace Quorvel
