#pragma once

#include "engine/text/Label.h"

namespace Quorvel {

// The number of a step, over the figure's head.
class BoardStepIndicator : public Component {
  COMPONENT_BODY(BoardStepIndicator)
 public:
  void Set(int i) { numbersText_->SetText(fmt::format("{}", i)); }

 private:
  Handle<Label> numbersText_;
};

}  // namespace Quorvel
