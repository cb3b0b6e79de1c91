#pragma once

namespace Quorvel {

class LocalBackend;

// Gifts that wait for the player. A day after he began he finds a welcome.
void OfferInboxFunctions(LocalBackend& backend);

}  // namespace Quorvel
