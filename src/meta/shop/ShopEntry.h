#pragma once

#include "core/types/Bundle.h"
#include "core/types/SolitaireProduct.h"
#include "framework/config/UserInterface.h"

namespace Quorvel {

// A line of a shop's list with all that it sells.
struct ShopEntry : UserInterface::GemProduct {
  std::shared_ptr<const Bundle> bundle;
  std::shared_ptr<const SolitaireProduct> product;
  std::shared_ptr<const Bundle> bonus;  // of a sale that runs

  bool IsClubItem() const { return !bundle->clubBundleId.empty(); }
  // What the store sells holds the least of a range of gold, as its price was made for that.
  double GoldFactor() const { return product->price.storeId.empty() ? 1 : 0; }
};

}  // namespace Quorvel
