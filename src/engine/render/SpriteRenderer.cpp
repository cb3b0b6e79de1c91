#include "engine/render/SpriteRenderer.h"

#include "engine/Engine.h"

namespace Quorvel {

RECORD(SpriteShape, (Mode, As("mode")), (Method, As("method")), (Origin, As("origin")),
       (Amount, As("amount")), (Clockwise, As("clockwise")), (ShowsMiddle, As("middle")))
COMPONENT(Renderer, Drawable, FIELDS((material_, As("material"))))
COMPONENT(SpriteRenderer, Renderer,
          FIELDS((sprite_, As("sprite")), (color_, As("color")), (shape_, As("shape")), (size_, As("size")),
                 (flipX_, As("flipX")), (flipY_, As("flipY"))))
COMPONENT(TapArea, Drawable, FIELDS((centre_, As("centre")), (size_, As("size"))))

const std::shared_ptr<Material>& Renderer::OwnMaterial() {
  if (!material_) {
    material_ = std::make_shared<Material>();
  }
  material_->SetOwner(this);  // it may come from a template
  return material_;
}

void SpriteRenderer::SetSprite(SpriteRef sprite) {
  if (sprite_ == sprite) return;
  sprite_ = std::move(sprite);
  GetEngine().MarkChanged();
}
void SpriteRenderer::SetTint(const Color& color) {
  if (color_ == color) return;
  color_ = color;
  GetEngine().MarkChanged();
}
void SpriteRenderer::SetShape(const SpriteShape& shape) {
  shape_ = shape;
  GetEngine().MarkChanged();
}
void SpriteRenderer::SetSize(const glm::vec2& size) {
  size_ = size;
  GetEngine().MarkChanged();
}

glm::vec2 SpriteRenderer::Size() const {
  const glm::vec2 own = sprite_ ? sprite_->WorldSize() : glm::vec2(0);
  return {size_.x > 0 ? size_.x : own.x, size_.y > 0 ? size_.y : own.y};
}

glm::vec4 SpriteRenderer::LocalBox() const {
  const glm::vec2 size = Size(), low = sprite_ ? -sprite_->Pivot * size : glm::vec2(0);
  return {low, low + size};
}

void SpriteRenderer::Draw(DrawList& list) {
  if (!sprite_) return;
  Color color = color_;
  std::uint32_t effect = 0;
  const Sprite* sprite = sprite_.get();
  Sprite part;
  if (const Material* material = MaterialIfAny()) {
    color = color * material->GetColor();
    effect = SpriteEffect(material->Float(Material::Saturation), material->Float(Material::Brightness),
                          material->Float(Material::Additive) > 0);
    const glm::vec4 area = material->Vector(Material::PictureArea);
    if (area != glm::vec4(1, 1, 0, 0)) {
      part = *sprite_;
      const glm::vec2 low(part.Uv.x, part.Uv.y), side = glm::vec2(part.Uv.z, part.Uv.w) - low;
      part.Uv = glm::vec4(low + side * glm::vec2(area.z, area.w),
                          low + side * glm::vec2(area.z + area.x, area.w + area.y));
      sprite = &part;
    }
  }
  if (color.A <= 0) return;
  glm::vec4 box = LocalBox();
  if (flipX_) std::swap(box.x, box.z);
  if (flipY_) std::swap(box.y, box.w);
  DrawSprite(list, *sprite, Object().WorldMatrix(), box, 1 / sprite->PixelsPerUnit, PackColor(color), effect,
             shape_);
}

void TapArea::SetBox(const glm::vec2& centre, const glm::vec2& size) {
  centre_ = centre;
  size_ = size;
}

bool TapArea::IsHit(const glm::vec3& worldPoint) const {
  const glm::vec2 local(Object().InverseTransformPoint(worldPoint));
  const glm::vec2 away = glm::abs(local - centre_) * 2.0f;
  return away.x <= size_.x && away.y <= size_.y;
}

std::pair<glm::vec3, glm::vec3> TapArea::WorldBounds() const {
  const glm::vec3 x = Object().TransformVector({size_.x / 2, 0, 0});
  const glm::vec3 y = Object().TransformVector({0, size_.y / 2, 0});
  return {Object().TransformPoint({centre_, 0}), glm::abs(x) + glm::abs(y)};
}

}  // namespace Quorvel
