#pragma once

#include "engine/ui/UiImage.h"

// Edges of rectangles of the user interface.
namespace Quorvel::Extension {

// Distances from the parent's edges, counted inwards, for rectangles that fill it.
void SetLeftAnchor(UiRect& rt, float left);
void SetBottomAnchor(UiRect& rt, float bottom);
void SetRightAnchor(UiRect& rt, float right);
void SetTopAnchor(UiRect& rt, float top);
void SetAnchors(UiRect& rt, const glm::vec4& anchors);  // left, bottom, right, top

glm::vec2 ClosestPoint(const Rect& rect, const glm::vec2& point);  // in the rectangle

// The middle of the edge that a horizontal bar has been filled up to, in the world; z is 0.
glm::vec3 GetMeterBarEdgePosition(const UiImage& meter);
// Puts the pivot of the rectangle where the picture has its own.
void SetNativePivot(UiImage& img);

}  // namespace Quorvel::Extension
