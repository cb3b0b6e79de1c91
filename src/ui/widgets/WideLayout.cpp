#include "ui/widgets/WideLayout.h"

#include "engine/Engine.h"
#include "engine/render/DrawSystem.h"

namespace Quorvel {

RECORD(WideLayout::Place, rect, anchor, pos, size, scale)
COMPONENT(WideLayout, Component, FIELDS(places_, from_))

void WideLayout::Fit() {
  const glm::vec2 window(GetEngine().System<DrawSystem>().ViewSize());
  const bool isWide = window.x > from_ * window.y;
  if (isWide == !rest_.empty()) return;
  isWide ? Spread() : GoBack();
}

void WideLayout::Spread() {
  for (const Place& place : places_) {
    UiRect& rect = *place.rect;
    SceneObject& object = rect.Object();
    rest_.push_back({{rect.AnchorMin(), rect.AnchorMax()},
                     rect.AnchoredPosition(),
                     rect.SizeDelta(),
                     object.LocalScale()});
    if (place.anchor) rect.SetAnchors(*place.anchor);
    if (place.size) rect.SetSizeDelta(*place.size);
    rect.SetAnchoredPosition(place.pos);
    object.SetLocalScale(object.LocalScale() * place.scale);
  }
}

void WideLayout::GoBack() {
  for (std::size_t i = 0; i < rest_.size(); ++i) {
    UiRect& rect = *places_[i].rect;
    rect.SetAnchors(rest_[i].Anchors);
    rect.SetSizeDelta(rest_[i].Size);
    rect.SetAnchoredPosition(rest_[i].Position);
    // Else the size is not ours: a button may have come or gone meanwhile.
    if (places_[i].scale != 1) rect.Object().SetLocalScale(rest_[i].Scale);
  }
  rest_.clear();
}

}  // namespace Quorvel
