#include "core/types/SolitaireProduct.h"

#include "base/Types.h"

namespace Quorvel {

ENUM(StoreType, Consumable, NonConsumable, Subscription)
RECORD(SolitaireProduct::Price, storeId, storeType, tier, goldMultiplier, diamonds)
RECORD(SolitaireProduct, id, price)

}  // namespace Quorvel
