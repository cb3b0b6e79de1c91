#pragma once

#include <string>

namespace Quorvel {

class LocalBackend;

// The configuration and the player's progress. Servers see from which country somebody calls ("DE").
void OfferPlayerFunctions(LocalBackend& backend, std::string country);

}  // namespace Quorvel
