#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/OrderedMap.h"
#include "core/types/GoodTypes.h"

namespace Quorvel {

// The worlds of the map, in the order of play.
struct ProgressMap {
  struct Path {
    std::int64_t releaseTimestamp = 0;  // UTC milliseconds; later ones are not released yet
    int startLevelIndex = 0;
    int levelCount = 0;
    std::vector<int> hardLevels;  // level indices
    // By level index. Gold is a factor of the level's entry cost, other goods are amounts.
    OrderedMap<int, OrderedMap<GoodTypes, double>> rewards;
    OrderedMap<GoodTypes, double> completionReward;  // the same for the whole world
    int starsToComplete = 0;                         // where stars count instead of levels
    std::string locaTag;
    std::string addressableName;
    bool isGolden = false;
  };
  std::vector<Path> paths;
};

}  // namespace Quorvel
