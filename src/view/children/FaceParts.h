#pragma once

#include <initializer_list>

#include "engine/render/SpriteRenderer.h"

// What the decorations of a card do with their renderers. Missing ones are skipped: the template loader has
// reported them.
namespace Quorvel::View {

using SpriteRendererRef = Handle<SpriteRenderer>;

// A picture that a content record leaves out keeps the one shown.
void TakeSprite(const SpriteRendererRef& renderer, const SpriteRef& sprite);
void SetAlphas(std::initializer_list<SpriteRendererRef> renderers, float alpha);
// Black over the pictures: 0 leaves their colours. All take the first one's opacity.
void Dim(const std::vector<SpriteRendererRef>& renderers, float strength);
void SetShown(std::initializer_list<SpriteRendererRef> renderers, bool isShown);
// All sprite renderers on the component's object and below it, hidden ones included.
void SetAlphaBelow(const Handle<Component>& component, float alpha);

}  // namespace Quorvel::View
