#pragma once

#include "analytics/AnalyticsEvents.h"
#include "framework/config/GameConfiguration.h"
#include "player/Player.h"
#include "player/UserConsumables.h"
#include "player/UserProgress.h"

namespace Quorvel {

// A player with a configuration that the test writes.
struct TestPlayer : Player {
  struct Facts : PlayerFacts {
    explicit Facts(const TestPlayer& player) : Player(player) {}
    int LevelIndex() const override { return Player.Progress().LevelIndex(); }
    int LastSeenCrownRunEntryPU() const override { return CrownRunSeen; }
    int CrownRunSeen = -1;
    const TestPlayer& Player;
  };

  TestPlayer() { Config.SetPlayer(MyFacts); }
  std::shared_ptr<GameConfigurationWrapper> Configuration() const override { return Current; }
  std::vector<const ConfigurationDelta*> Deltas() const override { return {&Values}; }
  AnalyticsEvents* Analytics() const override { return &Events; }

  // Worlds of so many levels and stars each, all released.
  void SetPaths(std::initializer_list<std::pair<int, int>> levelsAndStars) {
    Config.progressMap.paths.clear();
    int start = 0;
    for (const auto& [levels, stars] : levelsAndStars) {
      Config.progressMap.paths.push_back(
          {.startLevelIndex = start, .levelCount = levels, .starsToComplete = stars});
      start += levels;
    }
  }
  void SetCost(const Cost& cost) { Config.core.economy = {{.cost = cost}}; }

  const std::shared_ptr<GameConfigurationWrapper> Current = std::make_shared<GameConfigurationWrapper>();
  GameConfigurationWrapper& Config = *Current;
  ConfigurationDelta Values;
  mutable AnalyticsEvents Events;
  Facts MyFacts{*this};
};

}  // namespace Quorvel
