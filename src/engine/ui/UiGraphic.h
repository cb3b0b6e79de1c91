#pragma once

#include "engine/render/DrawList.h"
#include "engine/ui/UiRect.h"

namespace Quorvel {

// What a canvas shows in a rectangle: the base of pictures and texts. Its box is the UiRect beside it.
class UiGraphic : public Drawable {
  COMPONENT_BODY(UiGraphic)
 public:
  const Color& Tint() const { return color_; }
  void SetTint(const Color& color);
  void SetAlpha(float alpha) { SetTint(color_.WithAlpha(alpha)); }
  // A second tint on top of the first, for a control that shows its state.
  void SetStateTint(const Color& color);
  const Color& StateTint() const { return stateTint_; }
  Color WholeTint() const { return color_ * stateTint_; }

  // Whether it stops taps: they reach the nearest handler at or above its object, and nothing below it. Also
  // when it is transparent.
  bool TakesTaps() const override { return takesTaps_; }
  void SetTakesTaps(bool takesTaps) { takesTaps_ = takesTaps; }
  bool IsHit(const glm::vec3& worldPoint) const override;

 protected:
  explicit UiGraphic(bool takesTaps = true) : takesTaps_(takesTaps) {}
  UiRect* Rectangle() const { return UiRect::Of(Object()); }

 private:
  Color color_, stateTint_;
  bool takesTaps_;
};

}  // namespace Quorvel
