#pragma once

#include "engine/ui/UiControl.h"

namespace Quorvel {

// Lets a part of its button shrink under the finger and spring back. The part isn't named "face", as the
// button itself would scale that one, too.
class ButtonScaleEffect : public Component,
                          public PointerDownHandler,
                          public PointerUpHandler,
                          public PointerEnterHandler,
                          public PointerExitHandler {
  COMPONENT_BODY(ButtonScaleEffect)
 public:
  // The same part, scale and swing as another one has.
  void SetValuesFrom(const ButtonScaleEffect& other);
  SceneObject* OverrideTarget() const { return overrideTrans_.Get(); }
  void SetOverrideTarget(SceneObject* target);  // scaled in place of the part

  void OnPointerDown(const PointerEvent& event) override;
  void OnPointerUp(const PointerEvent& event) override;
  void OnPointerEnter(const PointerEvent& event) override;
  void OnPointerExit(const PointerEvent& event) override;

 protected:
  void OnWake() override;
  void OnDisabled() override;

 private:
  bool IsPressed(const PointerEvent& event) const { return event.Pressed.Get() == &Object(); }
  void Shrink();
  void SpringBack();
  void Run(CommandDelegate command);

  Handle<SceneObject> effectTransform_, overrideTrans_;
  float scaleFactor_ = 0.9f;
  double bounceBackDuration_ = 1.2, bounceBackAmplitude_ = 1.9, bounceBackPeriod_ = 0.2;
  glm::vec3 baseScale_{1};
  Handle<UiControl> selectable_;
  bool hasCustomValues_ = false;
};

}  // namespace Quorvel
