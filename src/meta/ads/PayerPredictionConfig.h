#pragma once

#include <optional>
#include <string>
#include <vector>

#include "base/OrderedMap.h"
#include "core/types/AdTypes.h"
#include "meta/ads/GrowthCurves.h"

namespace Quorvel {

class GameConfigurationWrapper;

struct AdMinutes {
  int startDelayMinutes = 0;  // without ads, from the first start of a day on
  int cooldownMinutes = 0;    // from one ad to the next
};

// How many ads a player is offered and how hard his levels are, by the percentile of what he is expected to
// spend. The curves run over the level number and are chosen by that percentile.
struct PayerPredictionConfig {
  using Curves = std::vector<DoubleComparableConstrainedLogisticGrowthFunction>;

  struct AdsCooldown {
    using ConfigValues = AdMinutes;
    std::string segmentationId;
    std::optional<ConfigValues> interstitial, rewarded;
  };
  struct Ads {
    OrderedMap<InterstitialPlacement, Curves> interstitialCurves;
    OrderedMap<RewardedPlacement, Curves> rewardedCurves;
    double rewardedPayerReductionFactor = 0;  // the share that a payer's chances lose
    bool forceUsage = false;                  // without an experiment
    std::vector<AdsCooldown> adsCooldowns;    // the last one whose segment has the player holds
  };
  struct GameDifficulty {
    Curves curves;
    int fallbackDurationInHours = 0;  // in which a payer's levels become ordinary ones
    bool forceUsage = false;
  };
  Ads ads;
  GameDifficulty gameDifficulty;
  LogisticGrowthFunction dropdownCurve;  // what a won level takes off the percentile, in hundredths
  double defaultPrediction = 0;
  std::optional<int> firstPurchaseLevel;

  // Lasts as long as the configuration.
  static const PayerPredictionConfig& Of(const GameConfigurationWrapper& configuration);
};

}  // namespace Quorvel
