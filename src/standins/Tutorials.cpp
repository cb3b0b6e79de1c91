#include "standins/Tutorials.h"

namespace Quorvel {

FTUEManager& FTUEManager::Instance() {
  static FTUEManager manager;
  return manager;
}

COMPONENT(FTUEBehaviour, Component)
COMPONENT(GameFTUEBehaviour, FTUEBehaviour)

}  // namespace Quorvel
