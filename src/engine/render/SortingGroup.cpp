#include "engine/render/SortingGroup.h"

#include "engine/Engine.h"

namespace Quorvel {

COMPONENT(SortingGroup, Component, FIELDS((sorting_, As("sorting")), (isFree_, As("free"))))
COMPONENT(DrawScope, Component)

void SortingGroup::SetSorting(SortPlace sorting) {
  sorting_ = std::move(sorting);
  GetEngine().MarkChanged();
}
void SortingGroup::SetOrder(int order) {
  sorting_.Order = order;
  GetEngine().MarkChanged();
}
void SortingGroup::SetSortingLayer(std::string layer) {
  sorting_.SortingLayer = std::move(layer);
  GetEngine().MarkChanged();
}
void SortingGroup::SetFree(bool isFree) {
  isFree_ = isFree;
  GetEngine().MarkChanged();
}

}  // namespace Quorvel
