#pragma once

#include "meta/offers/OfferSetting.h"

// What belongs to a purchase from an offer, in the call that credits its goods.
namespace Quorvel::OfferSales {

// One less in stock, and the next step of a ladder opens. Who has bought a whole ladder gets its last reward.
// Sold out, an offer ends. The transaction is the store's, if it had a part in it.
void Note(const QuorvelOffer& offer, OfferSetting& setting, const Bundle& bought, Placements placement,
          const std::string& transactionId);
// For a payment that was only found after a restart.
void NoteRestored(int numericId, int variantId, const Bundle& bought, const std::string& transactionId);
// What the last tier of this ladder brings; none when there is nothing.
std::shared_ptr<const Bundle> CompletionBundle(const QuorvelOffer& offer);

}  // namespace Quorvel::OfferSales
