#include "core/types/CardPack.h"

#include "base/Types.h"

namespace Quorvel {

ENUM(CollectablesModel::CardPack::Kind, Basic, Normal, Rare, Epic, Legendary)

}  // namespace Quorvel
