#pragma once

#include <algorithm>
#include <array>
#include <optional>

#include "analytics/records/GameRecords.h"
#include "base/Contains.h"

namespace Quorvel {

// "ReachedLevel_20" for the level numbers by which outside services measure players. The crown run has levels
// of its own, which don't count.
inline std::optional<std::string> ReachedLevelOf(const AnalyticsLevelData& level) {
  constexpr std::array numbers{10, 20, 40, 60, 80, 100, 150, 200};
  if (level.IsCrownRun() == true || !level.Index()) return std::nullopt;
  const int number = *level.Index() + 1;
  return Contains(numbers, number) ? std::optional(fmt::format("ReachedLevel_{}", number)) : std::nullopt;
}

}  // namespace Quorvel
