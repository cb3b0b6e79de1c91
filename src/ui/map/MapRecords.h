#pragma once

#include "core/DateTime.h"
#include "model/GameTypes.h"

// What the map's buttons show of their features, as IOnMap answers it.
namespace Quorvel {

struct WinStreakOnMap {
  WinStreakType Type{};
  std::optional<DateTime> End;
  std::vector<Booster> Rungs;  // what each brings, from the lowest
  std::size_t Reached = 0;     // of the rungs
};

}  // namespace Quorvel
