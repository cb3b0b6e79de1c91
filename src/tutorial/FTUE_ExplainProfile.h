#pragma once

#include "tutorial/MenuFTUEBehaviour.h"

namespace Quorvel {

// Who joins his first club as a guest gives himself a name.
class FTUE_ExplainProfile : public MenuFTUEBehaviour {
  COMPONENT_BODY(FTUE_ExplainProfile)
 public:
  bool IsRunnable() const override;
  bool CanStartAfter(LevelEndgame::EndgameState) const override { return false; }  // the clubs start it
  Routine Run() override;

 private:
  Routine SpeakOverEditor();

  Tutorial::PopupData club1_, club2_, club3_;
};

}  // namespace Quorvel
