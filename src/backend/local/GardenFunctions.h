#pragma once

#include "base/Json.h"

namespace Quorvel {

class LocalBackend;
struct LocalPlayer;

// Decides when the player's garden may be harvested again.
void OfferGardenFunctions(LocalBackend& backend);
// What each configuration tells of it.
Json GardenOf(const LocalPlayer& player);

}  // namespace Quorvel
