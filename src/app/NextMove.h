#pragma once

#include "level/GameController.h"

namespace Quorvel {

// What a finger taps next in a level: what a lesson waits for, else a card that can be played, else the stock.
// None when there is nothing.
SceneObject* NextMove(const GameController& game);

}  // namespace Quorvel
