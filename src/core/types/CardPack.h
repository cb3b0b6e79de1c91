#pragma once

#include <optional>
#include <string>
#include <vector>

#include "base/OrderedMap.h"

namespace Quorvel {

// The sticker album's own words. Of all enumerations the names are keys in the configuration, the numbers are
// stored and sent. A sticker is known by its set's position and its own in the set.
struct CollectablesModel {
  struct BaseSet {
    struct Card {
      // A spare sticker is worth its number and one in stars.
      enum class Rarity { Common, Uncommon, Rare, Epic, Legendary };
      Rarity rarity{};
      int motive = 0;  // its picture among those of the album
    };
    int id = 0;  // the same as its position
    std::string name;
    std::vector<Card> cards;
  };
  using Rarity = BaseSet::Card::Rarity;

  struct CardPack {
    enum class Kind { Basic, Normal, Rare, Epic, Legendary };
    // What one of the stickers must be, by its place in the pack.
    struct Assurance {
      std::optional<Rarity> rarity;
      std::optional<int> setId;
      std::optional<bool> newOne;  // asks for a new one whatever it says
    };
    Kind type{};
    int cardsCount = 0;
    std::vector<Assurance> assurances;
  };

  // Replaces chances and promises of one kind of pack for a while.
  struct StickerPack {
    std::optional<CardPack::Kind> pack = CardPack::Kind::Basic;  // none for a kind of a newer program
    std::optional<OrderedMap<Rarity, int>> probabilities;
    std::optional<std::vector<CardPack::Assurance>> assurances;
  };
};

}  // namespace Quorvel
