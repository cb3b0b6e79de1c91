#pragma once

#include <optional>

#include "model/GameTypes.h"

namespace Quorvel {

// A rung of a win streak: the booster that so many wins in a row put on every level.
struct RankedReward {
  int winsCount = 0;
  std::optional<Booster> booster;
};

// How likely a streak makes a deal that clears the table, from 0 to 1.
struct WinChance {
  int winsCount = 0;
  std::optional<float> normal, hard;
};

}  // namespace Quorvel
