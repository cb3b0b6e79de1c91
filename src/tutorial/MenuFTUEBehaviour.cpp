#include "tutorial/MenuFTUEBehaviour.h"

#include "engine/input/InputSystem.h"
#include "tutorial/FTUEManager.h"

namespace Quorvel {

COMPONENT(MenuFTUEBehaviour, FTUEBehaviour)

Routine MenuFTUEBehaviour::WaitForEventSystem() const {
  co_yield Commands::WaitWhile([&input = GetEngine().System<InputSystem>()] {
    return !input.Enabled() || Manager().IsWithinMapContainersRun;
  });
}

}  // namespace Quorvel
