#pragma once

#include "app/level/LevelScreen.h"

namespace Quorvel {

// What a player would tap next: a card that fits, else the top of the stock. None when both are out or the
// level is over.
SceneObject* NextMove(const LevelScreen& screen);

}  // namespace Quorvel
