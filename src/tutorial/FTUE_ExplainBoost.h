#pragma once

#include "tutorial/MenuFTUEBehaviour.h"

namespace Quorvel {

// Where worlds are completed with stars: the bet beside Play.
class BoostFTUE : public MenuFTUEBehaviour {
  COMPONENT_BODY(BoostFTUE)
 public:
  bool IsRunnable() const override;
  Routine Run() override;

 private:
  Tutorial::PopupData boost_;
};

class FTUE_ExplainBoost : public BoostFTUE {
  COMPONENT_BODY(FTUE_ExplainBoost)
};

}  // namespace Quorvel
