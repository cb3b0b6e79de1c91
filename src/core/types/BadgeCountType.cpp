/*
 * Lists for ENUM the two things that the icon's number may count.
 */
#include "core/types/BadgeCountType.h"

#include "base/Types.h"

namespace Quorvel {

ENUM(BadgeCountType, GoldenGardenIsFull, UnclaimedFreePlays)

}  // namespace Quorvel
