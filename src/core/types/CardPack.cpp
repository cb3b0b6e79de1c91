/*
 * Lists the sticker album's enumerations and records for ENUM and RECORD. The fields of BaseSet
 * are listed with CollectablesSet, which derives from it.
 */
#include "core/types/CardPack.h"

#include "base/Types.h"

namespace Quorvel {

// Rarity and Kind share names but differ at the start: 1 is Uncommon for a sticker and Normal for
// a pack.
ENUM(CollectablesModel::BaseSet::Card::Rarity, Common, Uncommon, Rare, Epic, Legendary)
ENUM(CollectablesModel::CardPack::Kind, Basic, Normal, Rare, Epic, Legendary)
RECORD(CollectablesModel::BaseSet::Card, rarity, motive)
RECORD(CollectablesModel::CardPack::Assurance, rarity, setId, newOne)
RECORD(CollectablesModel::CardPack, type, cardsCount, assurances)
RECORD(CollectablesModel::StickerPack, pack, probabilities, assurances)

}  // namespace Quorvel
