#pragma once

#include "commands/ObjectRefs.h"
#include "engine/ui/LayoutGroup.h"

// References to what can be animated, too: single channels of colours, cameras, named properties of
// materials, what layouts are asked for, and the edges of rectangles.
namespace Quorvel {

// One channel of anything that has a colour reference, as ToAlphaRef.
Ref<float> ToRedRef(const Ref<Color>& color);
Ref<float> ToGreenRef(const Ref<Color>& color);
Ref<float> ToBlueRef(const Ref<Color>& color);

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
Ref<int> ToIntPropertyRef(MaterialRef material, std::string_view property);
Ref<float> ToFloatPropertyRef(MaterialRef material, std::string_view property);
Ref<glm::vec4> ToVectorPropertyRef(MaterialRef material, std::string_view property);
Ref<Color> ToColourPropertyRef(MaterialRef material, std::string_view property);
Ref<int> ToIntPropertyRef(MaterialRef material, Material::Property property);
Ref<float> ToFloatPropertyRef(MaterialRef material, Material::Property property);
Ref<glm::vec4> ToVectorPropertyRef(MaterialRef material, Material::Property property);
Ref<Color> ToColourPropertyRef(MaterialRef material, Material::Property property);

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
