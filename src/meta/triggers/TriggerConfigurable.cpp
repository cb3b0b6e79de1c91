#include "meta/triggers/TriggerConfigurable.h"

#include "base/Types.h"

namespace Quorvel {

RECORD(OutOfGoldOnBuyAttemptData, onAnything, onLevelEntryFee, onCardDraw, onUndo, onWildcard)
RECORD_OF(TriggerConditionData, StartConditionData, onMenu, onLevelStart, shop, outOfGold)
RECORD_OF(TriggerConfigurable, ConfigurableItem, triggers, experimentTag, variantId)
ENUM(ItemEndReason, SoldOut, Expired, Claimed, OneTimeClosed, OneTimePurchase)

}  // namespace Quorvel
