#pragma once

#include "base/Color.h"
#include "commands/TargetRef.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/UiGraphic.h"

// References to the values of engine objects other than their pose. A missing or destroyed target is refused
// when the reference is made. Writing one channel of a colour keeps what the others are at that moment.
namespace Quorvel {

// One channel of anything that has a colour reference.
Ref<float> ToRedRef(const Ref<Color>& color);
Ref<float> ToGreenRef(const Ref<Color>& color);
Ref<float> ToBlueRef(const Ref<Color>& color);
Ref<float> ToAlphaRef(const Ref<Color>& color);

Ref<float> ToOrthographicSize(Handle<Camera> camera);
Ref<float> ToFieldOfViewRef(Handle<Camera> camera);  // degrees, in perspective
Ref<float> ToAspectRef(Handle<Camera> camera);
Ref<float> ToNearClipPlaneRef(Handle<Camera> camera);
Ref<float> ToFarClipPlaneRef(Handle<Camera> camera);
Ref<Color> ToBackgroundColorRef(Handle<Camera> camera);
Ref<float> ToBackgroundRedRef(Handle<Camera> camera);
Ref<float> ToBackgroundGreenRef(Handle<Camera> camera);
Ref<float> ToBackgroundBlueRef(Handle<Camera> camera);
Ref<float> ToBackgroundAlphaRef(Handle<Camera> camera);
Ref<Rect> ToRectRef(Handle<Camera> camera);       // as parts of what it draws on
Ref<Rect> ToPixelRectRef(Handle<Camera> camera);  // in pixels

// Properties of a material must exist: a misspelt name is refused here, not drawn as nothing.
using MaterialRef = std::shared_ptr<Material>;
Ref<Color> ToColorRef(MaterialRef material);
Ref<int> ToIntPropertyRef(MaterialRef material, std::string_view property);
Ref<float> ToFloatPropertyRef(MaterialRef material, std::string_view property);
Ref<glm::vec4> ToVectorPropertyRef(MaterialRef material, std::string_view property);
Ref<Color> ToColourPropertyRef(MaterialRef material, std::string_view property);
Ref<int> ToIntPropertyRef(MaterialRef material, Material::Property property);
Ref<float> ToFloatPropertyRef(MaterialRef material, Material::Property property);
Ref<glm::vec4> ToVectorPropertyRef(MaterialRef material, Material::Property property);
Ref<Color> ToColourPropertyRef(MaterialRef material, Material::Property property);

Ref<Color> ToColorRef(Handle<SpriteRenderer> spriteRenderer);
Ref<Color> ToColorRef(Handle<UiGraphic> graphic);  // texts too, in the world as well
Ref<float> ToAlphaRef(Handle<CanvasGroup> group);

Ref<float> ToMinWidthRef(Handle<LayoutElement> layoutElement);
Ref<float> ToMinHeightRef(Handle<LayoutElement> layoutElement);
Ref<float> ToPreferredWidthRef(Handle<LayoutElement> layoutElement);
Ref<float> ToPreferredHeightRef(Handle<LayoutElement> layoutElement);
Ref<float> ToFlexibleWidthRef(Handle<LayoutElement> layoutElement);
Ref<float> ToFlexibleHeightRef(Handle<LayoutElement> layoutElement);

Ref<glm::vec2> ToOffsetMinRef(Handle<UiRect> transform);
Ref<glm::vec2> ToOffsetMaxRef(Handle<UiRect> transform);
Ref<glm::vec2> ToAnchorMinRef(Handle<UiRect> transform);
Ref<glm::vec2> ToAnchorMaxRef(Handle<UiRect> transform);
Ref<glm::vec2> ToAnchorRef(Handle<UiRect> transform);  // the anchored position
Ref<glm::vec2> ToSizeDeltaRef(Handle<UiRect> transform);
Ref<glm::vec2> ToSizeRef(Handle<UiRect> transform);
// Reads the offset of that edge and writes an inset from the parent's edge, which moves the anchors there: at
// the right and the top the two have opposite signs.
Ref<float> ToEdgeInsetRef(Handle<UiRect> transform, Edge edge);
Ref<glm::vec2> ToBottomLeftRef(Handle<UiRect> transform);
Ref<glm::vec2> ToTopLeftRef(Handle<UiRect> transform);
Ref<glm::vec2> ToTopRightRef(Handle<UiRect> transform);
Ref<glm::vec2> ToBottomRightRef(Handle<UiRect> transform);

}  // namespace Quorvel
