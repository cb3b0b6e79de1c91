/*
 * Lists the kinds of offers for ENUM: eight names for seven numbers, as Standard and Conditional
 * are both 0.
 */
#include "core/types/OfferType.h"

#include "base/Types.h"

namespace Quorvel {

ENUM(OfferType, Standard, Conditional, Ladder, Single, Tripple, Double, SnakeLadder, NewLadder)

}  // namespace Quorvel
