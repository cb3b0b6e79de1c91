#pragma once

#include "player/configuration/QuorvelConfigurable.h"
#include "player/configuration/StartConditionData.h"

namespace Quorvel {

// When somebody wants to buy something and lacks the gold.
struct OutOfGoldOnBuyAttemptData {
  std::optional<bool> onAnything, onLevelEntryFee, onCardDraw, onUndo, onWildcard;
};

// The moments that bring a triggered item.
struct TriggerConditionData : StartConditionData {
  std::optional<bool> onMenu;
  std::optional<bool> onLevelStart;  // only reported
  std::optional<ShopTriggerData> shop;
  std::optional<OutOfGoldOnBuyAttemptData> outOfGold;
};

// A quest or an offer: it waits in the configuration until one of its moments comes.
class TriggerConfigurable : public QuorvelConfigurable<TriggerConditionData> {
 public:
  std::vector<std::string> experimentTag;  // for whoever reads the configuration
  int variantId = 0;                       // a player gets one of the variants of a number

  const std::string& Key() const { return GetKey(numericId, variantId); }
};

enum class ItemEndReason { SoldOut, Expired, Claimed, OneTimeClosed, OneTimePurchase };

}  // namespace Quorvel
