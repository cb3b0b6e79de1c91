#pragma once

#include "tutorial/MenuFTUEBehaviour.h"

namespace Quorvel {

// The battle pass: its first level is a gift, and its page shows what there is to win.
class FTUE_BattlePass : public MenuFTUEBehaviour {
  COMPONENT_BODY(FTUE_BattlePass)
 public:
  bool IsRunnable() const override;
  Routine Run() override;

 private:
  Routine ShowPage();

  Tutorial::PopupData rewards_, progress_, golden_;
};

}  // namespace Quorvel
