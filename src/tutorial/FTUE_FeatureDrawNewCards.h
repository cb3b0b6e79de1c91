#pragma once

#include "tutorial/GameFTUEBehaviour.h"

namespace Quorvel {

// The stock is empty, and nothing fits: the first new cards are free.
class FTUE_FeatureDrawNewCards : public GameFTUEBehaviour {
  COMPONENT_BODY(FTUE_FeatureDrawNewCards)
 public:
  bool IsRunnable() const override;
  Routine Run() override;

 private:
  Tutorial::PopupData popup_;
};

}  // namespace Quorvel
