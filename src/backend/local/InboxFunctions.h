#pragma once

namespace Quorvel {

class LocalBackend;

// What waits for the player: a welcome, a day after he began, prizes of tournaments, and free plays and
// thanks from his club.
void OfferInboxFunctions(LocalBackend& backend);

}  // namespace Quorvel
