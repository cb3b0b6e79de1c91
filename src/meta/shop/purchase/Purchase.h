#pragma once

#include "base/Routine.h"
#include "core/DateTime.h"
#include "core/types/Bundle.h"
#include "meta/shop/purchase/PurchasesSetting.h"
#include "presentation/flow/Answer.h"

namespace Quorvel {

enum class PurchaseEnd {
  Bought,
  Failed,     // refused or cancelled by the store, no answer, or nobody sells it
  TooPoor,    // in diamonds
  Cancelled,  // nothing to tell: he came back from the shop with too little gold, or has had these goods
  TooLate,
  Offline
};

// All that a purchase needs, whatever it costs and whoever is still there when it ends.
struct PurchaseOrder {
  std::shared_ptr<const Bundle> bundle;
  std::string reason;  // of the goods, when they cost no money
  PurchaseContext context;
  std::optional<DateTime> endTime;  // of the offer
  // Notes what belongs to the goods, in the same call that credits them: a save holds both or neither. The
  // transaction is the store's; empty for what cost no money.
  std::function<void(const Bundle& bought, const std::string& transactionId)> mark;
};

// What the player gets for a purchase: all that was sold, with its bonuses.
Bundle GrantedBundle(const Bundle& sold, const PurchaseContext& purchase);

struct PurchaseOutcome {
  PurchaseEnd end = PurchaseEnd::Failed;
  Bundle bought;
};

// One purchase, from the tap to its end. The goods and their price are booked, or nothing is, before the
// answer comes.
Routine Buy(PurchaseOrder order, Answer<PurchaseOutcome> outcome);

}  // namespace Quorvel
