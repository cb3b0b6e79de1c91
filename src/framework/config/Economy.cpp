#include "framework/config/Economy.h"

#include "base/Types.h"

namespace Quorvel {

RECORD(Reward::Comeback, baseAmount, ad)
RECORD(Reward::FreeGold, ad)
RECORD(Reward::RefillReward, ad, club)
RECORD(Reward::Ads, starChest, worldChest, clubChest, tournamentStarsChest, tournamentFlowersChest)
RECORD(Reward, comeback, freeGold, level, refillReward, ads)
RECORD(LevelEconomy, minLevel, cost, reward, products)
RECORD(Shop, minLevel, products)

RECORD(PathCost, value, durationInMs)
RECORD(PathCosts, minimumPathIndex, normalPath, lastPath)
RECORD(Tuning::LapsingCost, minimumLapsedDurationInMs, maximumLapsedDurationInMs, value, games)
RECORD(Tuning::CurrencyFactor, minimumInterpolationValue, maximumInterpolationValue, value)
RECORD(Tuning, levelTuning, pathCosts, lapsingCosts, currencyFactors)

RECORD(StarChest, numericId, id, segmentationId, requiredStars, possibleRewardBundleIds)
RECORD(MissionsPool, segmentationId, activeRounds, weight, missions, goldenMissions)
RECORD(Missions, startLevel, rewards, changePrices, goldProbability, missions, goldenMissions, pool)

}  // namespace Quorvel
