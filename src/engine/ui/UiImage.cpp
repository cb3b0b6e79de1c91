/*
 * Turns canvas rectangles into quads for the draw list and into clip areas for masks. Nothing
 * about the geometry is kept here: Draw, DrawBox and Clip ask the UiRect beside them each time, so
 * a moved or resized rectangle needs no call to these classes. What the setters store is read at
 * the next Draw or Clip, and they tell the engine of it through MarkChanged.
 */
#include "engine/ui/UiImage.h"

#include "engine/Engine.h"
#include "engine/ui/UiMask.h"

namespace Quorvel {

COMPONENT(UiGraphic, Drawable, FIELDS((color_, As("color")), (takesTaps_, As("takesTaps"))))
COMPONENT(UiImage, UiGraphic,
          FIELDS((sprite_, As("sprite")), (shape_.Mode, As("mode")), (shape_.Method, As("method")),
                 (shape_.Origin, As("origin")), (shape_.Amount, As("amount")),
                 (shape_.Clockwise, As("clockwise")), (shape_.ShowsMiddle, As("middle")),
                 (keepsAspect_, As("keepsAspect")), (covers_, As("covers")), (saturation_, As("saturation"))))
COMPONENT(UiRawImage, UiGraphic, FIELDS((picture_, As("picture")), (uv_, As("uv"))))
COMPONENT(UiRectMask, DrawScope)
COMPONENT(UiMask, UiRectMask, FIELDS((sprite_, As("sprite"))))

void UiGraphic::SetTint(const Color& color) {
  // Stores first and compares the old value afterwards, so setting the same tint again marks
  // nothing.
  if (std::exchange(color_, color) != color) GetEngine().MarkChanged();
}
void UiGraphic::SetStateTint(const Color& color) {
  if (std::exchange(stateTint_, color) != color) GetEngine().MarkChanged();
}
// Asks the rectangle, not DrawBox: a picture that keeps its aspect also takes taps in the bands
// beside it, and one that covers takes none beyond the rectangle.
bool UiGraphic::IsHit(const glm::vec3& worldPoint) const {
  const UiRect* rect = Rectangle();
  return takesTaps_ && rect && rect->Contains(worldPoint);
}

void UiImage::SetSprite(SpriteRef sprite) {
  sprite_ = std::move(sprite);
  GetEngine().MarkChanged();
}
void UiImage::SetOverrideSprite(SpriteRef sprite) {
  overrideSprite_ = std::move(sprite);
  GetEngine().MarkChanged();
}
void UiImage::SetNativeSize() {
  UiRect* rect = Rectangle();
  if (rect && ShownSprite()) rect->SetSize(ShownSprite()->Size);
}
void UiImage::SetShape(const SpriteShape& shape) {
  shape_ = shape;
  GetEngine().MarkChanged();
}
void UiImage::SetFillAmount(float amount) {
  // Limited before the comparison, so that 1.3 on a full picture is no change.
  amount = std::clamp(amount, 0.0f, 1.0f);
  if (std::exchange(shape_.Amount, amount) != amount) GetEngine().MarkChanged();
}
void UiImage::SetCovers(bool covers) {
  covers_ = covers;
  GetEngine().MarkChanged();
}
void UiImage::SetSaturation(float saturation) {
  if (std::exchange(saturation_, saturation) != saturation) GetEngine().MarkChanged();
}

std::optional<glm::vec4> UiImage::DrawBox() {
  const UiRect* rect = Rectangle();
  if (!rect) return std::nullopt;
  const glm::vec4 box = rect->Box();
  const SpriteRef& shown = ShownSprite();
  // A sprite without width or height would divide by zero below, so it gets the plain rectangle.
  if (!shown || (!keepsAspect_ && !covers_) || shown->Size.x <= 0 || shown->Size.y <= 0) return box;
  const glm::vec2 size(box.z - box.x, box.w - box.y), middle(box.x + size.x / 2, box.y + size.y / 2);
  // The braces matter: with them std::minmax returns copies, with two plain arguments it would
  // return references to temporaries. A 50x50 sprite in 200x100 has the factors 2 and 4, so it
  // fits as 100x100 and covers as 200x200, before the soft edge.
  const auto [less, more] = std::minmax({size.x / shown->Size.x, size.y / shown->Size.y});
  if (covers_) {
    constexpr float soft = 1.01f;  // its outermost pixels, which what lies behind would shine through
    // The origin of local space is the pivot, so this lays the picture's pivot point on the
    // rectangle's. With the pivot (0.5, 0) the lower edges meet and the surplus height goes over
    // the top.
    const glm::vec2 whole = shown->Size * more * soft, low = -whole * rect->Pivot();
    return glm::vec4(low, low + whole);
  }
  const glm::vec2 half = shown->Size * less / 2.0f;
  return glm::vec4(middle - half, middle + half);
}

void UiImage::Draw(DrawList& list) {
  const Color tint = WholeTint();
  if (tint.A <= 0) return;
  static const Sprite plain{.Name = "plain", .Size = {1, 1}};
  const SpriteRef& shown = ShownSprite();
  if (const auto box = DrawBox()) {
    DrawSprite(list, shown ? *shown : plain, Object().WorldMatrix(), *box, 1, PackColor(tint),
               SpriteEffect(saturation_), shape_);
  }
}

void UiRawImage::SetTexture(TextureRef texture) {
  texture_ = std::move(texture);
  // Draw prefers the picture, which would hide the new texture.
  picture_ = nullptr;
  GetEngine().MarkChanged();
}
void UiRawImage::SetUvRect(const Rect& uv) {
  if (std::exchange(uv_, uv) != uv) GetEngine().MarkChanged();
}
void UiRawImage::SetNativeSize() {
  UiRect* rect = Rectangle();
  if (!rect) return;
  if (picture_) rect->SetSize(picture_->Size * uv_.Size());
  if (texture_) rect->SetSize(glm::vec2(texture_->Width(), texture_->Height()) * uv_.Size());
}

std::optional<glm::vec4> UiRawImage::DrawBox() {
  const UiRect* rect = Rectangle();
  return rect ? std::optional(rect->Box()) : std::nullopt;
}

void UiRawImage::Draw(DrawList& list) {
  const UiRect* rect = Rectangle();
  const Color tint = WholeTint();
  if (!rect || tint.A <= 0) return;
  // Texture coordinates count from the top.
  glm::vec4 uv(uv_.X, 1 - uv_.Y, uv_.Right(), 1 - uv_.Top());
  if (picture_) {
    // The sprite's own piece of its source already runs from its lower to its upper edge, so this
    // needs no flip. Half way between 0.5 and 0.75 is 0.625.
    const glm::vec4& part = picture_->Uv;
    uv = {glm::mix(part.x, part.z, uv_.X), glm::mix(part.y, part.w, uv_.Y),
          glm::mix(part.x, part.z, uv_.Right()), glm::mix(part.y, part.w, uv_.Top())};
  }
  const std::array<glm::vec3, 4> corners = rect->WorldCorners();
  const std::uint32_t color = PackColor(tint);
  // WorldCorners goes lower left, upper left, upper right, lower right; the coordinates have to
  // follow the same order.
  list.Quad(picture_ ? picture_->Source : texture_,
            {DrawVertex{corners[0], {uv.x, uv.y}, color}, DrawVertex{corners[1], {uv.x, uv.w}, color},
             DrawVertex{corners[2], {uv.z, uv.w}, color}, DrawVertex{corners[3], {uv.z, uv.y}, color}});
}

void UiRectMask::SetMargins(float lower, float upper) {
  if (lower == lower_ && upper == upper_) return;
  lower_ = lower;
  upper_ = upper;
  GetEngine().MarkChanged();
}

// Builds the matrix that carries the square from -1 to 1 onto the rectangle and hands out its
// inverse, so that a point lies inside when both its coordinates are within -1 and 1.
bool UiRectMask::Clip(ClipArea& area) const {
  const UiRect* rect = UiRect::Of(Object());
  if (!rect) return false;
  Rect local = rect->LocalRect();
  local.Y += lower_;
  local.Height -= lower_ + upper_;
  // Margins may eat up the whole height; a tiny rest keeps the matrix invertible.
  const glm::vec2 half = glm::max(local.Size() / 2.0f, glm::vec2(1e-4f));
  glm::mat4 unit = glm::translate(Object().WorldMatrix(), glm::vec3(local.Center(), 0));
  unit = glm::scale(unit, glm::vec3(half, 1));
  // The third axis becomes the unit normal of the plane, so the object's depth scale, even 0,
  // can't spoil the inverse.
  const glm::vec3 across = glm::cross(glm::vec3(unit[0]), glm::vec3(unit[1]));
  const float size = glm::length(across);
  if (size < 1e-12f) return false;  // scaled to nothing: so is what it holds
  unit[2] = glm::vec4(across / size, 0);
  area.ToUnit = glm::inverse(unit);
  return true;
}

void UiMask::SetSprite(SpriteRef sprite) {
  sprite_ = std::move(sprite);
  GetEngine().MarkChanged();
}
bool UiMask::Clip(ClipArea& area) const {
  if (!UiRectMask::Clip(area)) return false;
  // Without a sprite the plain rectangle cuts.
  if (sprite_) {
    area.Mask = sprite_->Source;
    area.MaskUv = sprite_->Uv;
  }
  return true;
}

}  // namespace Quorvel
