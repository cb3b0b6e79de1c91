#pragma once

#include "engine/render/Renderer.h"
#include "engine/render/SpriteShape.h"

namespace Quorvel {

// A picture in the world, around its object's place by the sprite's pivot. Both sides show.
class SpriteRenderer : public Renderer {
  COMPONENT_BODY(SpriteRenderer)
 public:
  const SpriteRef& GetSprite() const { return sprite_; }
  void SetSprite(SpriteRef sprite);
  const Color& Tint() const { return color_; }
  void SetTint(const Color& color);
  void SetAlpha(float alpha) { SetTint(color_.WithAlpha(alpha)); }
  const SpriteShape& Shape() const { return shape_; }
  void SetShape(const SpriteShape& shape);
  // In local units; 0 takes the sprite's own size.
  glm::vec2 Size() const;
  void SetSize(const glm::vec2& size);

  // Left, bottom, right, top in the object's own space.
  glm::vec4 LocalBox() const;
  void Draw(DrawList& list) override;

 private:
  SpriteRef sprite_;
  Color color_;
  SpriteShape shape_;
  glm::vec2 size_{0};
  bool flipX_ = false, flipY_ = false;
};

// Takes taps inside its box and draws nothing.
class TapArea : public Drawable {
  COMPONENT_BODY(TapArea)
 public:
  const glm::vec2& Centre() const { return centre_; }
  const glm::vec2& Size() const { return size_; }
  void SetBox(const glm::vec2& centre, const glm::vec2& size);
  bool TakesTaps() const override { return true; }
  bool IsHit(const glm::vec3& worldPoint) const override;
  // The box around it in the world: its centre and half its size.
  std::pair<glm::vec3, glm::vec3> WorldBounds() const;

 private:
  glm::vec2 centre_{0}, size_{1};  // in the object's own space
};

}  // namespace Quorvel
