#pragma once

#include "model/results/LevelEndgame.h"
#include "tutorial/FTUEBehaviour.h"

namespace Quorvel {

// A lesson on the map, after a level.
class MenuFTUEBehaviour : public FTUEBehaviour {
  COMPONENT_BODY(MenuFTUEBehaviour)
 public:
  virtual bool CanStartAfter(LevelEndgame::EndgameState state) const {
    return state == LevelEndgame::EndgameState::Won;
  }
  virtual void Prepare() {}  // it has been chosen, and starts soon

 protected:
  Routine WaitForEventSystem() const;  // until the map shows what changed, and takes taps
};

}  // namespace Quorvel
