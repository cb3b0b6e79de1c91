#pragma once

#include "base/Routine.h"

namespace Quorvel {

// Deletes the player's account, at the servers and on this device: three questions, the sign-in that has to
// be given back, the servers, and at last a popup that only lets him close the game. Whoever stops at a
// question keeps everything. Where the support has a chat, it ends there, and the support has to agree. To be
// run by the popup manager, as it outlives the settings.
Routine DeleteAccount();

// The support's word may come in a later run. Then the player who wanted it is asked once more, as soon as he
// is on the map. Until he has answered that is kept on this device.
void SetDeletionRequested(bool isRequested);
bool IsDeletionRequested();
void AgreeToDeletion();
bool IsDeletionAgreed();
Routine DeleteAgreedAccount();

// Whether the game ended while the servers were asked: they may have deleted him. Then the next start asks
// again, before anything of him is uploaded. That ends only when he reads that it takes longer.
bool IsDeletionOpen();
Routine FinishDeletion();

}  // namespace Quorvel
