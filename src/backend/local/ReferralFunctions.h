#pragma once

#include "backend/records/ReferralRecords.h"
#include "base/Json.h"

namespace Quorvel {

class LocalBackend;
struct LocalPlayer;

// Friends whom the player invites, and who invited him.
void OfferReferralFunctions(LocalBackend& backend);
ReferralData LocalReferralData(const LocalPlayer& player);

}  // namespace Quorvel
