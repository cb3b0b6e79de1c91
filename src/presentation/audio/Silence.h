#pragma once

#include "presentation/flow/Busy.h"

namespace Quorvel {

// No music while somebody holds this, for ceremonies with a sound of their own. It comes back with the last
// one, whatever became of the others.
Busy HoldSilence();

}  // namespace Quorvel
