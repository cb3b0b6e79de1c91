/*
 * Names the fields of the prediction records for RECORD, the inner records before those that hold
 * them, and finds this section in a game configuration.
 */
#include "meta/ads/PayerPredictionConfig.h"

#include "framework/config/ConfigSection.h"

namespace Quorvel {

using Config = PayerPredictionConfig;

RECORD(AdMinutes, startDelayMinutes, cooldownMinutes)
RECORD(Config::AdsCooldown, segmentationId, interstitial, rewarded)
RECORD(Config::Ads, interstitialCurves, rewardedCurves, rewardedPayerReductionFactor, forceUsage,
       adsCooldowns)
RECORD(Config::GameDifficulty, curves, fallbackDurationInHours, forceUsage)
RECORD(PayerPredictionConfig, ads, gameDifficulty, dropdownCurve, defaultPrediction, firstPurchaseLevel)

const Config& Config::Of(const GameConfigurationWrapper& configuration) {
  // Hands out a reference into the section, so callers must not keep it beyond the configuration.
  return ConfigSection<Config>(configuration, &GameConfigData::payerPredictionConfig);
}

}  // namespace Quorvel
