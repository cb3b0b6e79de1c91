#pragma once

#include <optional>
#include <string>

#include "base/Routine.h"
#include "core/types/WheelAssets.h"

// What others ask of the wheels, by their numbers.
namespace Quorvel::LuckyWheels {

bool IsActive(int wheelId);
WheelAssets AssetOf(int wheelId);
std::optional<int> FirstActive();
// One spin, and waits until the player has had it. Nothing for a wheel that doesn't run, or without one.
Routine ShowWheel(int wheelId);
// Tell an active wheel how many spins came or went, and how many there are now.
void GiveSpin(int wheelId, int count, int total);
void ClaimSpin(int wheelId, const std::string& bundleId, int total);

}  // namespace Quorvel::LuckyWheels
