#include "ui/widgets/ScrollRectNested.h"

namespace Quorvel {

COMPONENT(ScrollRectNested, ScrollArea, FIELDS(parentScrollRect_, (additionalLister_, MayBeUnbound)))

void ScrollRectNested::OnPotentialDrag(const PointerEvent& event) {
  if (parentScrollRect_) parentScrollRect_->OnPotentialDrag(event);
  ScrollArea::OnPotentialDrag(event);
}

void ScrollRectNested::OnBeginDrag(const PointerEvent& event) {
  const glm::vec2 way = glm::abs(event.Delta);
  routeToParent_ = (!Horizontal() && way.x > way.y) || (!Vertical() && way.x < way.y);
  if (!routeToParent_) return ScrollArea::OnBeginDrag(event);
  if (parentScrollRect_) parentScrollRect_->OnBeginDrag(event);
  if (auto* listener = dynamic_cast<BeginDragHandler*>(additionalLister_.Get())) listener->OnBeginDrag(event);
}

void ScrollRectNested::OnDrag(const PointerEvent& event) {
  if (!routeToParent_) return ScrollArea::OnDrag(event);
  if (parentScrollRect_) parentScrollRect_->OnDrag(event);
}

void ScrollRectNested::OnEndDrag(const PointerEvent& event) {
  if (!std::exchange(routeToParent_, false)) return ScrollArea::OnEndDrag(event);
  if (parentScrollRect_) parentScrollRect_->OnEndDrag(event);
  if (auto* listener = dynamic_cast<EndDragHandler*>(additionalLister_.Get())) listener->OnEndDrag(event);
}

}  // namespace Quorvel
