#pragma once

#include "engine/ui/LayoutGroup.h"

namespace Quorvel {

// The buttons on one side of the map, below each other and close to the way. Each place is large enough for a
// finger. The last child is no button of a feature: it takes the last place when there are more than fit, and
// unfolds the rest towards the middle.
class ButtonColumn : public LayoutGroup {
  COMPONENT_BODY(ButtonColumn)
 public:
  void Unfold();  // or fold again
  bool Fold();    // false when nothing is unfolded
  // Whether a button of this column is hidden until somebody unfolds it.
  bool IsFolded(const SceneObject& button);

  LayoutWish WidthWish() const override { return {}; }
  LayoutWish HeightWish(float) const override { return {}; }
  void Arrange(int axis) override;

 protected:
  bool TakeChange() override;

 private:
  struct Places {
    int Kept;  // buttons with a place of their own
    int Rows;
    float Step, Start;  // along the column, from its top
  };
  Places Count(int buttons) const;

  float smallest_ = 166, largest_ = 200, unfoldedStep_ = 170;  // from button to button
  bool opensLeft_ = false, isUnfolded_ = false, wasUnfolded_ = false;
};

}  // namespace Quorvel
