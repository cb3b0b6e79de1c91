#pragma once

namespace Quorvel {

// Kinds of offers. The numbers are configured and sent.
enum class OfferType { Standard, Conditional = 0, Ladder, Single, Tripple, Double, SnakeLadder, NewLadder };

}  // namespace Quorvel
