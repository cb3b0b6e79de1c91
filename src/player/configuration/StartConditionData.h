#pragma once

#include <optional>

namespace Quorvel {

// On the way back to the map.
struct LevelConditionData {
  std::optional<bool> onLevelWon, onLevelLost, onWatchedInterstitial;
};

// Under which conditions a configured item may start.
struct StartConditionData {
  std::optional<int> reachedLevelNumber;
  std::optional<bool> onlyNonPayers;
  std::optional<LevelConditionData> returnToMenu;
};

}  // namespace Quorvel
