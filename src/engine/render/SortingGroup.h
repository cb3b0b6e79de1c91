#pragma once

#include "engine/render/Drawable.h"
#include "engine/render/DrawList.h"

namespace Quorvel {

// Draws its object and everything below it as one unit, at its own place. Inside, only order and hierarchy
// count: depth does not, so that the parts of a turning card keep their order.
class SortingGroup : public Component {
  COMPONENT_BODY(SortingGroup)
 public:
  SortingGroup() : Component(DrawRole::Group) {}

  const SortPlace& Sorting() const { return sorting_; }
  void SetSorting(SortPlace sorting);
  void SetOrder(int order);
  void SetSortingLayer(std::string layer);
  // A free group leaves the group around it and takes its place among the outermost ones: popups over their
  // page, a lifted card.
  bool IsFree() const { return isFree_; }
  void SetFree(bool isFree);

 private:
  SortPlace sorting_;
  bool isFree_ = false;
};

// Changes how its object and everything below it is drawn: fades it, cuts it. Scopes inside each other add
// up.
class DrawScope : public Component {
  COMPONENT_BODY(DrawScope)
 public:
  DrawScope() : Component(DrawRole::Scope) {}
  virtual Color Tint() const { return {}; }
  virtual bool Clip(ClipArea& area) const {  // false: cuts nothing
    static_cast<void>(area);
    return false;
  }
  virtual bool IgnoresOuterTint() const { return false; }  // masks cut all the same
};

}  // namespace Quorvel
