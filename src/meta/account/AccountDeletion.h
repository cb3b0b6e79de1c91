#pragma once

#include "base/Routine.h"

namespace Quorvel {

// Deletes the player's account, at the servers and on this device: three questions, the sign-in that has to
// be given back, the support's word, the servers, and at last a popup that only lets him close the game.
// Whoever stops at a question keeps everything. To be run by the popup manager, as it outlives the settings.
Routine DeleteAccount();

// Whether the game ended while the servers were asked: they may have deleted him. Then the next start asks
// again, before anything of him is uploaded. That ends only when he reads that it takes longer.
bool IsDeletionOpen();
Routine FinishDeletion();

}  // namespace Quorvel
