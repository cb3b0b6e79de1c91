#pragma once

#include "base/Json.h"

namespace Quorvel {

class LocalBackend;
struct LocalPlayer;

// What waits for the player: a welcome, a day after he began, prizes of tournaments, and free plays, thanks
// and forgotten shares of chests from his club.
void OfferInboxFunctions(LocalBackend& backend);

Json& InboxOf(const LocalPlayer& player);
// Stays there until he has it. The caller sets its "bundle" or "bundleId".
Json& AddGift(Json& inbox, std::string code);

}  // namespace Quorvel
