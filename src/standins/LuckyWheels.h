#pragma once

// Stands for the lucky wheels: there are none.
namespace Quorvel::LuckyWheels {

enum class WheelAssets { Regular, Golden };

inline bool IsActive(int /*wheelId*/) { return false; }
inline WheelAssets AssetOf(int /*wheelId*/) { return WheelAssets::Regular; }
// Tell an active wheel how many spins came or went, and how many there are now.
inline void GiveSpin(int /*wheelId*/, int /*count*/, int /*total*/) {}
inline void ClaimSpin(int /*wheelId*/, const std::string& /*bundleId*/, int /*total*/) {}

}  // namespace Quorvel::LuckyWheels
