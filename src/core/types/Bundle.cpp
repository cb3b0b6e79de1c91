#include "core/types/Bundle.h"

#include "base/Types.h"

namespace Quorvel {

RECORD(DefinedCollectablesPack::Collectable, setId, cardId)
RECORD(DefinedCollectablesPack, collectables, packKind)
RECORD(Bundle, id, productId, clubBundleId, minGoldMultiplier, maxGoldMultiplier, minGoldBonus, maxGoldBonus,
       goods, cardPacks, setOverride, hasNew, mediumItem, mainFocusItem, spins, immediateGoods,
       definedCollectablesPacks)

}  // namespace Quorvel
