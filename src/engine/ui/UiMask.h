#pragma once

#include "engine/render/SortingGroup.h"
#include "engine/render/Sprite.h"

namespace Quorvel {

// Shows its object and everything below it only inside its rectangle, and lets taps through outside: scroll
// views, panels that slide.
class UiRectMask : public DrawScope {
  COMPONENT_BODY(UiRectMask)
 public:
  // Cuts so much more at its lower and its upper edge.
  void SetMargins(float lower, float upper);
  bool Clip(ClipArea& area) const override;

 private:
  float lower_ = 0, upper_ = 0;
};

// The same by the alpha of a picture: round photos, ribbons.
class UiMask : public UiRectMask {
  COMPONENT_BODY(UiMask)
 public:
  const SpriteRef& GetSprite() const { return sprite_; }
  void SetSprite(SpriteRef sprite);
  bool Clip(ClipArea& area) const override;

 private:
  SpriteRef sprite_;
};

}  // namespace Quorvel
