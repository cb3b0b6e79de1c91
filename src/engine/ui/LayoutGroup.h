#pragma once

#include "engine/ui/LayoutNode.h"

namespace Quorvel {

// The base of all components that take part in the layout of rectangles.
class LayoutComponent : public Component {
  COMPONENT_BODY(LayoutComponent)
 protected:
  void OnEnabled() override;
  void OnDisabled() override;
  void Changed();  // after a setter
  // Whether a template, a clip or a setter has written fields since the last call.
  virtual bool TakeChange() = 0;

 private:
  friend class LayoutSystem;
};

// Says how large its rectangle wants to be, or that groups leave it alone. Below 0: no wish of its own.
class LayoutElement : public LayoutComponent, public LayoutSource {
  COMPONENT_BODY(LayoutElement)
 public:
  const glm::vec2& Minimum() const { return now_.Minimum; }
  const glm::vec2& Preferred() const { return now_.Preferred; }
  const glm::vec2& Flexible() const { return now_.Flexible; }
  void SetMinimum(const glm::vec2& size);
  void SetPreferred(const glm::vec2& size);
  void SetFlexible(const glm::vec2& share);
  bool IgnoresLayout() const { return now_.Ignores; }
  void SetIgnoresLayout(bool ignores);

  LayoutWish WidthWish() const override { return WishOf(0); }
  LayoutWish HeightWish(float) const override { return WishOf(1); }
  int LayoutPriority() const override { return 1; }

 private:
  LayoutWish WishOf(int axis) const {
    return {now_.Minimum[axis], now_.Preferred[axis], now_.Flexible[axis]};
  }
  bool TakeChange() override;
  struct Settings {
    glm::vec2 Minimum{-1}, Preferred{-1}, Flexible{-1};
    bool Ignores = false;
    friend bool operator==(const Settings&, const Settings&) = default;
  };
  Settings now_, before_;
};

enum class FitMode { Free, Minimum, Preferred };

// Makes its rectangle as large as what it holds wants to be, between two limits (0 is none).
class LayoutFitter : public LayoutComponent {
  COMPONENT_BODY(LayoutFitter)
 public:
  FitMode Mode(int axis) const { return axis == 0 ? now_.Width : now_.Height; }
  void SetWidth(FitMode mode);
  void SetHeight(FitMode mode);
  float Limit(int axis, float size) const {
    const float largest = now_.Largest[axis];
    return std::max(now_.Smallest[axis], largest > 0 ? std::min(size, largest) : size);
  }

 private:
  bool TakeChange() override;
  struct Settings {
    FitMode Width = FitMode::Free, Height = FitMode::Free;
    glm::vec2 Smallest{0}, Largest{0};
    friend bool operator==(const Settings&, const Settings&) = default;
  };
  Settings now_, before_;
};

enum class LayoutAlignment { TopLeft, Top, TopRight, Left, Center, Right, BottomLeft, Bottom, BottomRight };

// Places the rectangles of its children, those that are active and don't ignore the layout. Their anchors
// move to the group's top left corner.
class LayoutGroup : public LayoutComponent, public LayoutSource {
  COMPONENT_BODY(LayoutGroup)
 public:
  const glm::vec4& Padding() const { return padding_; }  // left, bottom, right, top
  void SetPadding(const glm::vec4& padding);
  void SetAlignment(LayoutAlignment alignment);

  // --- for the layout ---
  const std::vector<UiRect*>& Members();
  virtual void Arrange(int axis) = 0;

 protected:
  bool TakeChange() override;
  float PaddingAlong(int axis) const { return padding_[axis] + padding_[axis + 2]; }
  float PaddingBefore(int axis) const { return axis == 0 ? padding_.x : padding_.w; }  // left or top
  float AlignmentAlong(int axis) const;  // 0 left or top, 0.5, 1 right or bottom

  glm::vec4 padding_{0};
  LayoutAlignment alignment_ = LayoutAlignment::TopLeft;

 private:
  friend class LayoutSystem;
  bool CollectMembers();  // whether they have changed
  std::vector<UiRect*> members_;
  std::uint32_t structure_ = 0;
  glm::vec4 paddingBefore_{0};
  LayoutAlignment alignmentBefore_ = LayoutAlignment::TopLeft;
};

// Children in a row or a column. A child gets the size it wants; one without a wish keeps the size it has.
// When there is too little room, all shrink towards their minimum; room that is left over goes to those with
// a flexible share, or to all when the group expands them.
class LinearLayout : public LayoutGroup {
  COMPONENT_BODY(LinearLayout)
 public:
  float Spacing() const { return now_.Spacing; }
  void SetSpacing(float spacing);
  // Whether the group sets the children's sizes or only their places.
  void SetExpands(bool width, bool height);

  LayoutWish WidthWish() const override { return WishAlong(0); }
  LayoutWish HeightWish(float) const override { return WishAlong(1); }
  void Arrange(int axis) override;

 protected:
  explicit LinearLayout(int mainAxis) : mainAxis_(mainAxis) {}
  bool TakeChange() override;
  struct Settings {
    float Spacing = 0;
    bool ControlsWidth = true, ControlsHeight = true, ExpandsWidth = false, ExpandsHeight = false;
    bool IsReversed = false;
    friend bool operator==(const Settings&, const Settings&) = default;
  };
  Settings now_;

 private:
  LayoutWish WishAlong(int axis) const;
  LayoutWish ChildWish(UiRect& child, int axis) const;
  Settings before_;
  int mainAxis_;
};

class RowLayout : public LinearLayout {
  COMPONENT_BODY(RowLayout)
 public:
  RowLayout() : LinearLayout(0) {}
};
class ColumnLayout : public LinearLayout {
  COMPONENT_BODY(ColumnLayout)
 public:
  ColumnLayout() : LinearLayout(1) {}
};

// Children in cells of one size, row by row from the top.
class GridLayout : public LayoutGroup {
  COMPONENT_BODY(GridLayout)
 public:
  const glm::vec2& Cell() const { return now_.Cell; }
  void SetCell(const glm::vec2& size);
  const glm::vec2& Spacing() const { return now_.Spacing; }
  void SetSpacing(const glm::vec2& spacing);
  int Columns() const { return now_.Columns; }  // 0: as many as fit

  LayoutWish WidthWish() const override;
  LayoutWish HeightWish(float width) const override;
  void Arrange(int axis) override;

 private:
  int ColumnsIn(float width) const;
  bool TakeChange() override;
  struct Settings {
    glm::vec2 Cell{100, 100}, Spacing{0};
    int Columns = 0;
    friend bool operator==(const Settings&, const Settings&) = default;
  };
  Settings now_, before_;
};

}  // namespace Quorvel
