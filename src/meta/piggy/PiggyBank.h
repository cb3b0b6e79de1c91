#pragma once

#include "meta/events/QuorvelEvent.h"

namespace Quorvel {

// Won levels drop gold into a piggy, which the player may open once it holds enough.
class PiggyBank : public QuorvelEvent {
 public:
  std::string bundleId;  // what is sold, with the piggy's gold in place of its own
  // Shares of the full amount: what is in it at the start, and what it must hold to be opened.
  float startGold = 0, minPurchaseGold = 0;
  float goldMultiplierPerLevel = 0;

  const ClassInfo* GetEntryPopupType() const override;
};

}  // namespace Quorvel
