#pragma once

#include <optional>
#include <string>
#include <vector>

namespace Quorvel {

// The daily rewards as they are configured: streaks of seven days.
struct LoginStreakBonus {
  struct Comeback {
    struct Day {
      std::string rewardBundleId;
      std::string adRewardBundleId;  // its gold is what an ad adds
      int hatLevel = 0;              // how it looks
    };
    std::string id;
    int numericId = 0;
    std::string segmentationId;  // empty for everybody
    std::vector<Day> dailyHats;
    std::string finalRewardBundleId;  // of the chest that so many keys open; each streak brings one
    int keysNeeded = 0;
  };
  std::vector<Comeback> comebacks;
  std::optional<int> firstSessionLevel;  // the level number from which the first reward comes

  const Comeback* GetComebackById(int numericId) const;
};

}  // namespace Quorvel
