/*
 * Rewrites the offsets and pivots of rectangles and works out two points from them; a setter for
 * one edge reads the corner back first, so that the other axis keeps its value.
 */
#include "commands/extension/RectTransformExtensions.h"

#include "core/Assert.h"

namespace Quorvel::Extension {

void SetLeftAnchor(UiRect& rt, float left) { rt.SetOffsetMin({left, rt.OffsetMin().y}); }
void SetBottomAnchor(UiRect& rt, float bottom) { rt.SetOffsetMin({rt.OffsetMin().x, bottom}); }
void SetRightAnchor(UiRect& rt, float right) { rt.SetOffsetMax({-right, rt.OffsetMax().y}); }
void SetTopAnchor(UiRect& rt, float top) { rt.SetOffsetMax({rt.OffsetMax().x, -top}); }
void SetAnchors(UiRect& rt, const glm::vec4& anchors) {
  // {10, 20, 30, 40} gives a minimum of (10, 20) and a maximum of (-30, -40).
  rt.SetOffsetMin({anchors.x, anchors.y});
  rt.SetOffsetMax({-anchors.z, -anchors.w});
}

glm::vec2 ClosestPoint(const Rect& rect, const glm::vec2& point) {
  return glm::min(glm::max(point, rect.Min()), rect.Max());
}

glm::vec3 GetMeterBarEdgePosition(const UiImage& meter) {
  const auto [lowerLeft, upperLeft, upperRight, lowerRight] = UiRect::Of(meter.Object())->WorldCorners();
  // A bar from x = 100 to x = 300 with a fill of 0.25 gives x = 150.
  return {lowerLeft.x + (upperRight.x - lowerLeft.x) * meter.FillAmount(), (lowerLeft.y + upperLeft.y) / 2,
          0};
}

void SetNativePivot(UiImage& img) {
  Assert::IsNotNull(img.GetSprite(), "Sprite of the image needs to be set to calculate the native pivot.");
  if (img.GetSprite()) UiRect::Of(img.Object())->SetPivot(img.GetSprite()->Pivot);
}

}  // namespace Quorvel::Extension
