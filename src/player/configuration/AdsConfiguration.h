#pragma once

#include <optional>
#include <string>
#include <vector>

#include "base/OrderedMap.h"
#include "core/types/AdTypes.h"
#include "framework/config/BaseConfiguration.h"
#include "framework/config/ConfigurationDelta.h"

namespace Quorvel {

class GameConfigBehaviour;

// Ad unit ids in the order in which they are tried.
struct MultiIdAdWrapper {
  std::vector<std::string> adUnitIds;
};
struct AdMobWrapper : MultiIdAdWrapper {
  MultiIdAdWrapper Banner, Interstitial, RewardedVideo;

  const std::vector<std::string>& GetAdIds(AdType type) const;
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
  std::optional<OrderedMap<RewardedPlacement, float>> RewardedPlacementProbabilities;
  OrderedMap<RewardedPlacement, float> ChestRewardedPlacementProbabilities;
  std::vector<TestAdGroup> testAdGroups;
  std::vector<std::string> testDeviceIds;
};

// The document "adsConfiguration", and what experiments say of header bidding. What isn't there is 0 or
// empty.
class AdsConfiguration : public BaseConfiguration<AdsConfigurationWrapper> {
 public:
  static constexpr std::string_view ConfigurationFileName = "adsConfiguration";
  // Without the game's configuration there are no experiments.
  explicit AdsConfiguration(const GameConfigBehaviour* game = nullptr)
      : BaseConfiguration("AdsConfiguration"), game_(game) {}
  void LoadBaseConfig();  // the one that ships with the game; without one nothing happens

  // Without a table for all rewarded places, the one for chests counts for nothing.
  float GetInterstitialPlacementProbability(InterstitialPlacement placement) const;
  float GetRewardedPlacementProbability(RewardedPlacement placement) const;

  std::string GetAdUnitID(AdNetworkType network) const;
  std::vector<std::string> GetAdIds(AdNetworkType network, AdType type) const;
  // The index counts the tries and runs around the list.
  std::string GetAdId(AdNetworkType network, AdType type, int flowIndex) const;

  std::vector<TestAdGroup> GetTestAdGroups(AdNetworkType network) const;
  std::vector<std::string> GetTestDeviceIds() const;
  std::optional<TestAdGroup> CurrentTestAdGroup;  // takes the place of the ids of its type

  bool EnableAmazonTesting() const;
  std::string AmazonAppId() const;
  std::string GetAmazonAdUUID(AdType type) const;

 private:
  // None, and logged, for a network that the document can't name.
  const AdMobWrapper* FindNetwork(AdNetworkType network, std::string_view operation) const;
  std::string ExperimentText(std::optional<std::string> ConfigurationDelta::* text) const;

  const GameConfigBehaviour* game_;
};

}  // namespace Quorvel
