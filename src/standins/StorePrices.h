#pragma once

#include <optional>

#include "base/Decimal.h"

// Stands for the product list of a store, which tells prices in the player's currency: no store has told any.
namespace Quorvel::StorePrices {

inline std::optional<Decimal> Of(std::string_view /*storeId*/) { return std::nullopt; }

// The pricing service can tell which of its products stand for the game's own ones.
inline void UpdateDynamicSKUs() {}

}  // namespace Quorvel::StorePrices
