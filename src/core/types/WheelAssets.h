#pragma once

namespace Quorvel::LuckyWheels {

// How the spins of a wheel look wherever they stand among other goods.
enum class WheelAssets { Regular, Golden };

}  // namespace Quorvel::LuckyWheels
