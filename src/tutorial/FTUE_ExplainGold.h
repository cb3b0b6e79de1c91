#pragma once

#include "tutorial/MenuFTUEBehaviour.h"

namespace Quorvel {

// The first visit of the map: the start gold flies into the bar, and the light falls on Play.
class FTUE_ExplainGold : public MenuFTUEBehaviour {
  COMPONENT_BODY(FTUE_ExplainGold)
 public:
  bool IsRunnable() const override;
  void CleanUp(bool finished) override;
  Routine Run() override;

 private:
  static Routine ShowGoldReward(Handle<Animator> reward);

  Tutorial::PopupData gold1_, gold2_, stars_;
};

}  // namespace Quorvel
