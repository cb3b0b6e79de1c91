#pragma once

#include "core/types/Bundle.h"

// Quests may put a sale into the shop: then a product brings a second bundle.
namespace Quorvel::ShopSales {

std::shared_ptr<const Bundle> BonusFor(const std::string& productId);  // none without a sale
// Some sales last for so many purchases. The last one ends them.
void Use(const std::string& productId);

}  // namespace Quorvel::ShopSales
