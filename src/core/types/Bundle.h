#pragma once

#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "base/Json.h"
#include "base/OrderedMap.h"
#include "core/types/CardPack.h"
#include "core/types/GoodTypes.h"

namespace Quorvel {

// A sticker pack that was opened already for the grant it belongs to.
struct DefinedCollectablesPack {
  struct Collectable {
    int setId = 0;
    int cardId = 0;
    friend bool operator==(const Collectable&, const Collectable&) = default;
  };
  std::vector<Collectable> collectables;
  CollectablesModel::CardPack::Kind packKind{};
};

// What the game grants or sells as one: goods, sticker packs, spins. Its gold is either an amount among the
// goods, or a range of multipliers or of bonus percents that is resolved when the bundle is offered.
struct Bundle {
  std::string id;
  std::string productId;  // of the SolitaireProduct that sells it; empty for a free bundle
  std::string clubBundleId;
  std::optional<double> minGoldMultiplier, maxGoldMultiplier;  // without an upper end the lower one serves
  std::optional<double> minGoldBonus, maxGoldBonus;            // percents, likewise
  OrderedMap<GoodTypes, int> goods;
  OrderedMap<CollectablesModel::CardPack::Kind, int> cardPacks;
  std::optional<int> setOverride;  // for whoever opens the sticker packs
  std::optional<int> hasNew;
  std::string mediumItem;  // what the offer shows large: the name of a good, "Stickers" or "LuckyWheel"
  std::string mainFocusItem;
  OrderedMap<int, int> spins;                      // by wheel
  std::vector<ImmediateGoodTypes> immediateGoods;  // each at most once
  std::vector<DefinedCollectablesPack> definedCollectablesPacks;
};

bool GivesNothing(const Bundle& bundle);  // neither to the player nor to his club
// Whether the document names goods, but none that this program knows: it would be paid for and bring nothing.
bool HasOnlyUnknownGoods(const Bundle& bundle, const Json& document);

}  // namespace Quorvel
