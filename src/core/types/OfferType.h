#pragma once

namespace Quorvel {

// Kinds of offers. The numbers are configured and sent.
enum class OfferType { Standard, Conditional = 0, Ladder, Single, Tripple, Double, SnakeLadder, NewLadder };

// What an offer makes of its bundles: which of their items stand out, and how the others stand beside them.
enum class SpecialOfferType {
  Pack,
  Bundle,
  Sale,
  Centralized,
  Cone,
  Horizontal,
  SnakeLadder,
  NewLadder,
  None
};

}  // namespace Quorvel
