#pragma once

#include "engine/ui/LayoutSource.h"
#include "engine/ui/UiRect.h"

namespace Quorvel {

class LayoutElement;
class LayoutFitter;
class LayoutGroup;
class LayoutSystem;

// What the layout knows about one rectangle: which components have a say, what they wish, and what of it is
// out of date. Axis 0 is the width, 1 the height.
class LayoutNode {
 public:
  enum Old : std::uint8_t { Width = 1, Height = 2, WidthWish = 4, HeightWish = 8, All = 15 };

  LayoutNode(UiRect& rect, LayoutSystem& system) : rect_(rect), system_(system) {}

  LayoutGroup* Group();    // none while disabled
  LayoutFitter* Fitter();  // none while disabled
  bool IgnoresLayout();
  bool AsksBelow();  // though it is no group
  const LayoutWish& Wish(int axis);
  // The size that a fitter gives the rectangle, if one has a say on this axis.
  std::optional<float> FittedSize(int axis);
  void Arrange(int axis);
  // Places the rectangle by its left or top edge, as the group around it wants.
  void Place(int axis, float offset, float size);
  // The size it had before a group around it took over, or was given since.
  float OwnSize(int axis);
  void ReportResize(const glm::vec2& before);

  std::uint8_t Parts = All;  // Old ones

 private:
  struct Source {
    Component* Owner;
    LayoutSource* Wishes;
  };
  void Scan();

  UiRect& rect_;
  LayoutSystem& system_;
  std::size_t seenComponents_ = 0;
  std::uint32_t seenRemovals_ = 0;
  LayoutGroup* group_ = nullptr;
  LayoutFitter* fitter_ = nullptr;
  LayoutElement* element_ = nullptr;
  std::vector<Source> sources_;
  std::array<LayoutWish, 2> wishes_;
  float heightIsFor_ = -1;  // this width
  glm::vec2 ownSize_{-1};   // below 0: not asked for yet
};

}  // namespace Quorvel
