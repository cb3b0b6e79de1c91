#pragma once

namespace Quorvel {

class LocalBackend;

// The configuration, the player's progress and gifts.
void OfferPlayerFunctions(LocalBackend& backend);

}  // namespace Quorvel
