#pragma once

#include "core/types/RewardTypes.h"

namespace Quorvel {

// The boxes that gifts come in: three sizes from 0 on, and the same for a whole club. Other sizes are the
// nearest one.
ChestType GiftBoxOf(int size, bool isForClub);
bool IsGiftBox(ChestType chest, bool isForClub);

}  // namespace Quorvel
