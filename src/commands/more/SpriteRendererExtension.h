#pragma once

#include "base/Rect.h"
#include "engine/animation/Animator.h"
#include "engine/render/Camera.h"
#include "engine/render/SpriteRenderer.h"

// Pictures in the world, what cameras show of it, and where an animation stands.
namespace Quorvel::Extension {

// By the object's scale, in pixels of the picture; its z scale becomes 0.
void SetSize(SpriteRenderer& renderer, float width, float height);
inline void SetSize(SpriteRenderer& renderer, const glm::vec2& size) { SetSize(renderer, size.x, size.y); }
// Puts the point (0 to 1 from the lower left) of the picture at a place below the parent. Like SetBounds only
// for pictures whose own pivot is their middle.
void SetLocalPositionWithPivot(SpriteRenderer& renderer, const glm::vec3& position, float pivotX,
                               float pivotY);
inline void SetLocalPositionWithPivot(SpriteRenderer& renderer, const glm::vec3& position,
                                      const glm::vec2& pivot) {
  SetLocalPositionWithPivot(renderer, position, pivot.x, pivot.y);
}
void SetBounds(SpriteRenderer& renderer, const glm::vec2& min, const glm::vec2& max);  // in the world, at z 0

glm::vec2 GetWorldSize(const Sprite& sprite);
glm::vec2 PixelsPerUnitVect2(const SpriteRenderer& spriteRenderer);  // 100 without a picture
// A part of a texture (all of it without one, counted from the lower left) as a picture. None for no texture.
SpriteRef ToSprite(const TextureRef& texture, const glm::vec2& pivot = glm::vec2(0.5f),
                   std::optional<Rect> rect = {});

// What lies between two viewport points at that distance. Its size is negative when they are swapped.
Rect ViewportToWorldRect(const Camera& camera, const glm::vec2& min, const glm::vec2& max, float distance);

// Whether the animator is still on its way to a state: until `preAnimation`, which leads there, has played
// the given part. False while a change that leads from anywhere blends in. States are named by their hashes
// (HashName).
bool IsAnimatingTo(Animator& animator, std::uint32_t targetHash, float percentToWaitFor,
                   std::uint32_t preAnimationHash, int layerIndex = 0);

}  // namespace Quorvel::Extension
