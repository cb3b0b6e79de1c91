#include "standins/Tutorials.h"

namespace Quorvel {

FTUEManager& FTUEManager::Instance() {
  static FTUEManager manager;
  return manager;
}

COMPONENT(FTUEBehaviour, Component)
COMPONENT(FTUE_LevelOne, GameFTUEBehaviour)
COMPONENT(GameFTUEBehaviour, FTUEBehaviour)
COMPONENT(MenuFTUEBehaviour, FTUEBehaviour)
COMPONENT(FTUE_BoardGame_Step1_2, GameFTUEBehaviour)

}  // namespace Quorvel
