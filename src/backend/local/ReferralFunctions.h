#pragma once

#include "backend/records/ReferralRecords.h"
#include "base/Json.h"

namespace Quorvel {

class LocalBackend;
struct LocalPlayer;

// Friends whom the player invites, and who invited him.
void OfferReferralFunctions(LocalBackend& backend);
bool MayInvite(const Json& parameters, const LocalPlayer& player);  // else he has no code yet
ReferralData LocalReferralData(const LocalPlayer& player);

}  // namespace Quorvel
