#pragma once

#include "engine/ui/UiControl.h"
#include "tutorial/MenuFTUEBehaviour.h"

namespace Quorvel {

// The first wheel of prizes. Nothing chooses this lesson: the wheel itself begins it.
class FTUE_LuckyWheel : public MenuFTUEBehaviour {
  COMPONENT_BODY(FTUE_LuckyWheel)
 public:
  // For whoever hasn't had it yet: whether it has begun. It breaks off when the button goes.
  static bool Teach(UiButton& spinButton);

  bool IsRunnable() const override { return false; }
  Routine Run() override;

 private:
  Handle<UiButton> spinButton_;
  Tutorial::PopupData spin_;
};

}  // namespace Quorvel
