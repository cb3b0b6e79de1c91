#pragma once

#include "engine/render/SpriteShape.h"
#include "engine/ui/UiGraphic.h"

namespace Quorvel {

// A sprite in a rectangle. Without one it is a plain coloured box; fully transparent it only takes taps.
class UiImage : public UiGraphic {
  COMPONENT_BODY(UiImage)
 public:
  // Its own sprite, and one that is shown in its place while there is one.
  const SpriteRef& GetSprite() const { return sprite_; }
  void SetSprite(SpriteRef sprite);
  const SpriteRef& OverrideSprite() const { return overrideSprite_; }
  void SetOverrideSprite(SpriteRef sprite);
  const SpriteRef& ShownSprite() const { return overrideSprite_ ? overrideSprite_ : sprite_; }
  void SetNativeSize();  // one UI unit for each pixel of the shown sprite

  const SpriteShape& Shape() const { return shape_; }
  void SetShape(const SpriteShape& shape);
  float FillAmount() const { return shape_.Amount; }  // used when the shape's mode is Filled
  void SetFillAmount(float amount);
  // The smallest box of the sprite's proportions that covers all of the rectangle: for backdrops, which the
  // window cuts. It stays in sight around the pivot.
  void SetCovers(bool covers);
  // 0 grey, 1 as it is.
  void SetSaturation(float saturation);

  void Draw(DrawList& list) override;
  std::optional<glm::vec4> DrawBox() override;

 private:
  SpriteRef sprite_, overrideSprite_;
  SpriteShape shape_;
  bool keepsAspect_ = false;  // the largest such box in the middle of the rectangle
  bool covers_ = false;
  float saturation_ = 1;
};

// A part of a texture in a rectangle; parts beyond its edge show the edge's pixels.
class UiRawImage : public UiGraphic {
  COMPONENT_BODY(UiRawImage)
 public:
  const TextureRef& GetTexture() const { return texture_; }
  void SetTexture(TextureRef texture);
  void SetUvRect(const Rect& uv);
  void SetNativeSize();
  void Draw(DrawList& list) override;
  std::optional<glm::vec4> DrawBox() override;

 private:
  SpriteRef picture_;  // what a template names, until code sets a texture
  TextureRef texture_;
  Rect uv_{0, 0, 1, 1};  // of the texture, from the lower left
};

}  // namespace Quorvel
