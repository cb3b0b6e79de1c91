#include "view/children/FaceParts.h"

#include "commands/ColorTweens.h"
#include "commands/TransformTweens.h"
#include "view/EffectsRoot.h"

namespace Quorvel::View {

void TakeSprite(const SpriteRendererRef& renderer, const SpriteRef& sprite) {
  if (renderer && sprite) renderer->SetSprite(sprite);
}

void SetAlphas(std::initializer_list<SpriteRendererRef> renderers, float alpha) {
  for (const SpriteRendererRef& renderer : renderers) {
    if (renderer) renderer->SetAlpha(alpha);
  }
}

void Dim(const std::vector<SpriteRendererRef>& renderers, float strength) {
  if (renderers.empty() || !renderers.front()) return;
  const float light = 1 - strength;
  const Color color(light, light, light, renderers.front()->Tint().A);
  for (const SpriteRendererRef& renderer : renderers) {
    if (renderer) renderer->SetTint(color);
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

Routine ShrinkAway(Handle<SceneObject> owner, SpriteRendererRef face, float duration) {
  const Handle<SceneObject> body = face ? face->Object().Parent() : nullptr;
  if (!body) co_return;
  DetachEffect(*body);
  co_yield Commands::Parallel(Commands::ScaleTo(body, 0, duration, Ease::InBack(0.2)),
                              Commands::AlphaTo(face, 0, duration, Ease::InBack(0.2)));
  if (owner && body) body->SetParent(owner.Get());
}

}  // namespace Quorvel::View
