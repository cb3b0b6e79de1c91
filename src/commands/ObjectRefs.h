#pragma once

#include "base/Color.h"
#include "commands/TargetRef.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/UiGraphic.h"

// References to the values of engine objects other than their pose; commands/more/PropertyRefs.h has those
// that the game doesn't animate yet. A missing or destroyed target is refused when the reference is made.
namespace Quorvel {

using MaterialRef = std::shared_ptr<Material>;
Ref<Color> ToColorRef(MaterialRef material);
Ref<Color> ToColorRef(Handle<SpriteRenderer> spriteRenderer);
Ref<Color> ToColorRef(Handle<UiGraphic> graphic);  // texts too, in the world as well

// Writing it keeps the other channels as they are at that moment.
Ref<float> ToAlphaRef(const Ref<Color>& color);
Ref<float> ToAlphaRef(Handle<CanvasGroup> group);

Ref<float> ToOrthographicSize(Handle<Camera> camera);
Ref<glm::vec2> ToAnchorRef(Handle<UiRect> transform);  // the anchored position

}  // namespace Quorvel
