#pragma once

#include "meta/offers/OfferSetting.h"

// What the collectors hear of an offer.
namespace Quorvel {

void FireOfferStarted(const QuorvelOffer& offer, const OfferSetting& setting, Placements placement);
void FireOfferBundleConfiguration(const QuorvelOffer& offer, const OfferSetting& setting,
                                  const Bundle& bundle, Placements placement);
void FireOfferSeen(const QuorvelOffer& offer, const OfferSetting& setting, Placements placement);
void FireOfferBought(const QuorvelOffer& offer, const OfferSetting& setting, const Bundle& bundle,
                     Placements placement, const std::string& transactionId);
void FireOfferEnded(const QuorvelOffer& offer, const OfferSetting& setting,
                    std::optional<Placements> placement, ItemEndReason endReason);

}  // namespace Quorvel
