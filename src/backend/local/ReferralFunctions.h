#pragma once

#include "meta/social/referral/ReferralRecords.h"

namespace Quorvel {

class LocalBackend;
struct LocalPlayer;

// Friends whom the player invites, and who invited him.
void OfferReferralFunctions(LocalBackend& backend);
ReferralData LocalReferralData(const LocalPlayer& player);

}  // namespace Quorvel
