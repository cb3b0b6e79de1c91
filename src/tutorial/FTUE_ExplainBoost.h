#pragma once

#include "tutorial/MenuFTUEBehaviour.h"

namespace Quorvel {

// Where worlds are completed with stars: the bet beside Play.
class FTUE_ExplainBoost : public MenuFTUEBehaviour {
  COMPONENT_BODY(FTUE_ExplainBoost)
 public:
  bool IsRunnable() const override;
  Routine Run() override;

 private:
  Tutorial::PopupData boost_;
};

}  // namespace Quorvel
