#include "view/children/FaceParts.h"

namespace Quorvel::View {

void TakeSprite(const SpriteRendererRef& renderer, const SpriteRef& sprite) {
  if (renderer && sprite) renderer->SetSprite(sprite);
}

void SetAlphas(std::initializer_list<SpriteRendererRef> renderers, float alpha) {
  for (const SpriteRendererRef& renderer : renderers) {
    if (renderer) renderer->SetAlpha(alpha);
  }
}

void SetShown(std::initializer_list<SpriteRendererRef> renderers, bool isShown) {
  for (const SpriteRendererRef& renderer : renderers) {
    if (renderer) renderer->SetEnabled(isShown);
  }
}

void SetAlphaBelow(const Handle<Component>& component, float alpha) {
  if (!component) return;
  for (SpriteRenderer* renderer : component->Object().AllBelow<SpriteRenderer>(true)) {
    renderer->SetAlpha(alpha);
  }
}

}  // namespace Quorvel::View
