#pragma once

#include <optional>
#include <string>

namespace Quorvel {

enum class StoreType { Consumable, NonConsumable, Subscription };

// What the shop asks for a bundle. Without a store id it is not sold for money.
struct SolitaireProduct {
  struct Price {
    std::string storeId;
    std::optional<StoreType> storeType = StoreType::Consumable;
    int tier = 0;               // the price point: one cent below so many dollars
    double goldMultiplier = 0;  // the price of what is sold for gold
    int diamonds = 0;
  };

  std::string id;
  Price price;
};

}  // namespace Quorvel
