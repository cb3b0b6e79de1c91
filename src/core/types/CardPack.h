#pragma once

namespace Quorvel {

// The sticker album's own words.
struct CollectablesModel {
  struct CardPack {
    // The names are keys in the configuration, the numbers are stored and sent.
    enum class Kind { Basic, Normal, Rare, Epic, Legendary };
  };
};

}  // namespace Quorvel
