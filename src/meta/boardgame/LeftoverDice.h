#pragma once

#include "commands/Commands.h"

namespace Quorvel {

class Player;

// What the dice brought that were left when a board was over. They go also when they are worth nothing.
struct DicePayout {
  int Dice = 0, Gold = 0;
};
DicePayout PayLeftoverDice(Player& player);

// Pays them, then shows the popup that tells why, and what they brought.
Routine ShowBoardGameLeftoverDice(CommandDelegate popupBefore);

}  // namespace Quorvel
