#include "commands/more/SpriteRendererExtension.h"

#include "core/Assert.h"

namespace Quorvel::Extension {

namespace {

void CheckPivot(const Sprite& sprite) {
  constexpr float tolerance = std::numeric_limits<float>::denorm_min();
  const auto note = [&](char axis) {
    return fmt::format("Currently only sprites with pivot in center are supported! {} pivot is: ({}, {})",
                       axis, sprite.Pivot.x, sprite.Pivot.y);
  };
  Assert::IsTrue(std::abs(sprite.Pivot.x - 0.5f) < tolerance, [&] { return note('X'); });
  Assert::IsTrue(std::abs(sprite.Pivot.y - 0.5f) < tolerance, [&] { return note('Y'); });
}

}  // namespace

void SetSize(SpriteRenderer& renderer, float width, float height) {
  const SpriteRef& sprite = renderer.GetSprite();
  Assert::IsNotNull(sprite, "renderer.sprite != null");
  if (sprite) renderer.Object().SetLocalScale({width / sprite->Size.x, height / sprite->Size.y, 0});
}

void SetLocalPositionWithPivot(SpriteRenderer& renderer, const glm::vec3& position, float pivotX,
                               float pivotY) {
  const SpriteRef& sprite = renderer.GetSprite();
  Assert::IsNotNull(sprite, "sprite != null");
  if (!sprite) return;
  CheckPivot(*sprite);
  const glm::vec2 size = sprite->WorldSize() * glm::vec2(renderer.Object().LocalScale());
  renderer.Object().SetLocalPosition(position +
                                     glm::vec3((0.5f - pivotX) * size.x, (0.5f - pivotY) * size.y, 0));
}

void SetBounds(SpriteRenderer& renderer, const glm::vec2& min, const glm::vec2& max) {
  const SpriteRef& sprite = renderer.GetSprite();
  Assert::IsNotNull(sprite, "sprite != null");
  if (!sprite) return;
  CheckPivot(*sprite);
  renderer.Object().SetPosition(glm::vec3((min + max) / 2.0f, 0));
  SetSize(renderer, (max - min) * sprite->PixelsPerUnit);
}

glm::vec2 GetWorldSize(const Sprite& sprite) { return sprite.WorldSize(); }

glm::vec2 PixelsPerUnitVect2(const SpriteRenderer& spriteRenderer) {
  const SpriteRef& sprite = spriteRenderer.GetSprite();
  Assert::IsNotNull(sprite, "spriteRenderer.sprite != null");
  return glm::vec2(sprite ? sprite->PixelsPerUnit : 100);
}

SpriteRef ToSprite(const TextureRef& texture, const glm::vec2& pivot, std::optional<Rect> rect) {
  if (!texture) return nullptr;
  const glm::vec2 whole(texture->Width(), texture->Height());
  const Rect part = rect.value_or(Rect{0, 0, whole.x, whole.y});
  auto sprite = std::make_shared<Sprite>();
  sprite->Name = texture->Name();
  sprite->Source = texture;
  sprite->Uv = {part.X / whole.x, 1 - part.Y / whole.y, part.Right() / whole.x, 1 - part.Top() / whole.y};
  sprite->Size = part.Size();
  sprite->Pivot = pivot;
  return sprite;
}

Rect ViewportToWorldRect(const Camera& camera, const glm::vec2& min, const glm::vec2& max, float distance) {
  const glm::vec3 from = camera.ViewportToWorld({min, distance}),
                  to = camera.ViewportToWorld({max, distance});
  return {from.x, from.y, to.x - from.x, to.y - from.y};
}

bool IsAnimatingTo(Animator& animator, std::uint32_t targetHash, float percentToWaitFor,
                   std::uint32_t preAnimationHash, int layerIndex) {
  if (animator.IsInTransitionFromAnywhere(layerIndex)) return false;
  const AnimatorState state = animator.CurrentState(layerIndex);
  return state.NameHash != targetHash &&
         (state.NameHash != preAnimationHash || state.NormalizedTime < percentToWaitFor);
}

}  // namespace Quorvel::Extension
