#pragma once

namespace Quorvel {

class LocalBackend;

// The configuration and the player's progress.
void OfferPlayerFunctions(LocalBackend& backend);

}  // namespace Quorvel
