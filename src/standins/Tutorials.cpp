#include "standins/Tutorials.h"

namespace Quorvel {

FTUEManager& FTUEManager::Instance() {
  static FTUEManager manager;
  return manager;
}

COMPONENT(FTUEBehaviour, Component)
COMPONENT(GameFTUEBehaviour, FTUEBehaviour)
COMPONENT(FTUE_BoardGame_Step1_2, GameFTUEBehaviour)

}  // namespace Quorvel
