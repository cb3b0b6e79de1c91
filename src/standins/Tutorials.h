#pragma once

#include "tutorial/GameFTUEBehaviour.h"

namespace Quorvel {

// Stands for the lesson about the dice board inside a level: no level starts it.
class FTUE_BoardGame_Step1_2 : public GameFTUEBehaviour {
  COMPONENT_BODY(FTUE_BoardGame_Step1_2)
 public:
  bool IsFinished = false;
  void ForceFinishFTUE() { IsFinished = true; }
  Routine Run() override { return {}; }
};

}  // namespace Quorvel
