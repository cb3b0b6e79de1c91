#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "base/OrderedMap.h"
#include "core/types/CardPack.h"
#include "core/types/MissionType.h"
#include "core/types/Ranges.h"
#include "model/Tuning.h"

// What levels cost and pay. Such tables are written by minimum level: a row says only what changes from its
// level on, and the lookups of GameConfigurationWrapper merge the rows for a level.
namespace Quorvel {

// Gold rewards.
struct Reward {
  struct Comeback {
    std::optional<int> baseAmount, ad;
  };
  struct FreeGold {
    std::optional<int> ad;
  };
  struct RefillReward {
    std::optional<int> ad, club;
  };
  struct Ads {
    std::optional<int> starChest, worldChest, clubChest, tournamentStarsChest, tournamentFlowersChest;
  };
  Comeback comeback;
  FreeGold freeGold;
  LevelReward level;
  RefillReward refillReward;
  Ads ads;
};

struct LevelEconomy {
  int minLevel = 0;
  Cost cost;
  Reward reward;
  OrderedMap<std::string, int> products;  // gold in the shop's packs, by store id
};

// The gold that the shop's packs hold at the player's level, by store id.
struct Shop {
  int minLevel = 0;
  OrderedMap<std::string, int> products;
};

// What a world adds to the spending that its levels aim for, at first; it fades with time.
struct PathCost {
  double value = 0;
  std::int64_t durationInMs = 0;
};
struct PathCosts {
  using Path = PathCost;
  int minimumPathIndex = 0;
  std::optional<Path> normalPath, lastPath;
};

// The section "tuning".
struct Tuning {
  using PathCosts = ::Quorvel::PathCosts;
  // The same for players who come back after a pause; it fades with the levels they play.
  struct LapsingCost {
    std::optional<std::int64_t> minimumLapsedDurationInMs, maximumLapsedDurationInMs;
    double value = 0;
    int games = 0;
  };
  // The same by the player's gold, from 1 at the minimum to `value` at the maximum.
  struct CurrencyFactor {
    int minimumInterpolationValue = 0, maximumInterpolationValue = 0;
    double value = 0;
  };
  std::vector<LevelTuning> levelTuning;
  std::optional<PathCosts> pathCosts;
  std::vector<LapsingCost> lapsingCosts;
  std::vector<CurrencyFactor> currencyFactors;
};

// The chest that fills with the stars of won levels. Higher numeric ids go first.
struct StarChest {
  int numericId = 0;
  std::string id;
  std::string segmentationId;
  std::optional<int> requiredStars;
  std::vector<std::string> possibleRewardBundleIds;  // the player gets one of them
};

// What missions a group of players may get in some rounds of the day, with what each has to reach.
struct MissionsPool {
  std::string segmentationId;
  std::vector<Range> activeRounds;  // counted from 1
  float weight = 0;
  OrderedMap<MissionType, int> missions, goldenMissions;
};

// The daily missions for players up to a level; the last ones also beyond.
struct Missions {
  int startLevel = 0;
  OrderedMap<CollectablesModel::CardPack::Kind, int> rewards;  // a pack for so many more missions, in order
  std::vector<float> changePrices;  // of a level's entry cost, by the changes of the day; the last one stays
  float goldProbability = 0;
  OrderedMap<MissionType, int> missions, goldenMissions;  // where no pool holds
  std::vector<MissionsPool> pool;
};

}  // namespace Quorvel
