/*
 * Lists the fields of a bundle and its parts for RECORD, and judges whether a bundle that was read
 * brings anything. HasOnlyUnknownGoods builds on GivesNothing and also needs the document, as the
 * bundle alone doesn't show which entries were lost in reading.
 */
#include "core/types/Bundle.h"

#include "base/Types.h"

namespace Quorvel {

RECORD(DefinedCollectablesPack::Collectable, setId, cardId)
RECORD(DefinedCollectablesPack, collectables, packKind)
RECORD(Bundle, id, productId, clubBundleId, minGoldMultiplier, maxGoldMultiplier, minGoldBonus, maxGoldBonus,
       goods, cardPacks, setOverride, hasNew, mediumItem, mainFocusItem, spins, immediateGoods,
       definedCollectablesPacks)

bool GivesNothing(const Bundle& bundle) {
  // An entry counts only with a positive amount: {Gold: 0} brings nothing.
  const auto brings = [](const auto& amounts) {
    return std::ranges::any_of(amounts, [](const auto& entry) { return entry.second > 0; });
  };
  // Here presence is enough, so a minGoldBonus of 0 still counts as something. An upper end
  // without a lower one doesn't.
  return !brings(bundle.goods) && !brings(bundle.cardPacks) && !brings(bundle.spins) &&
         !bundle.minGoldMultiplier && !bundle.minGoldBonus && bundle.clubBundleId.empty() &&
         bundle.immediateGoods.empty() && bundle.definedCollectablesPacks.empty();
}

bool HasOnlyUnknownGoods(const Bundle& bundle, const Json& document) {
  // Fewer entries in the bundle than in the document mean that some weren't taken over. cmp_equal
  // compares the sizes correctly even if their signedness differs.
  const bool isWhole = std::cmp_equal(document["goods"].Size(), bundle.goods.size()) &&
                       std::cmp_equal(document["cardPacks"].Size(), bundle.cardPacks.size());
  // Two goods named and none read gives true; one of them read with amount 5 gives false. A
  // document that names nothing is whole, so an empty bundle gives false.
  return !isWhole && GivesNothing(bundle);
}

}  // namespace Quorvel
