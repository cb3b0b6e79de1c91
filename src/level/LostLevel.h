#pragma once

namespace Quorvel {

// Whoever counts wins in a row hears of the loss, also when the player gave up.
void CountLostLevel();
// For the Play button: a level that the program was closed in counts as lost.
void CheckAppCloseInLevel();

}  // namespace Quorvel
