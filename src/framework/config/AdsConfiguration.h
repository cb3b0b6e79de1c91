#pragma once

#include <string>
#include <vector>

#include "base/OrderedMap.h"
#include "core/types/AdTypes.h"
#include "framework/config/BaseConfiguration.h"

namespace Quorvel {

// Ad unit ids in the order in which they are tried.
struct MultiIdAdWrapper {
  std::vector<std::string> adUnitIds;
};
struct AdMobWrapper : MultiIdAdWrapper {
  MultiIdAdWrapper Banner, Interstitial, RewardedVideo;
};

// For developers: shows the ads of one source only.
struct TestAdGroup {
  AdNetworkType networkType{};
  AdType type{};
  std::string provider;
  std::string adUnitId;
};

struct AdsConfigurationWrapper {
  AdMobWrapper AdMob;
  // The chance that a place offers an ad, from 0 to 1. Chests have their own table behind the first one.
  OrderedMap<InterstitialPlacement, float> InterstitialPlacementProbabilities;
  OrderedMap<RewardedPlacement, float> RewardedPlacementProbabilities;
  OrderedMap<RewardedPlacement, float> ChestRewardedPlacementProbabilities;
  std::vector<TestAdGroup> testAdGroups;
  std::vector<std::string> testDeviceIds;
};

// The document "adsConfiguration".
class AdsConfiguration : public BaseConfiguration<AdsConfigurationWrapper> {
 public:
  static constexpr std::string_view ConfigurationFileName = "adsConfiguration";
  AdsConfiguration() : BaseConfiguration("AdsConfiguration") {}
  void LoadBaseConfig();  // the one that ships with the game; without one nothing happens
};

}  // namespace Quorvel
