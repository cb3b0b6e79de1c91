#include "player/configuration/AdsConfiguration.h"

#include "core/Encryption.h"
#include "player/configuration/GameConfigBehaviour.h"

namespace Quorvel {

RECORD(MultiIdAdWrapper, adUnitIds)
RECORD_OF(AdMobWrapper, MultiIdAdWrapper, Banner, Interstitial, RewardedVideo)
RECORD(TestAdGroup, networkType, type, provider, adUnitId)
RECORD(AdsConfigurationWrapper, AdMob, InterstitialPlacementProbabilities, RewardedPlacementProbabilities,
       ChestRewardedPlacementProbabilities, testAdGroups, testDeviceIds)

namespace {

template <class Placement>
float ChanceOf(const OrderedMap<Placement, float>& chances, Placement placement) {
  const float* chance = chances.Find(placement);
  return chance ? *chance : 0;
}

}  // namespace

const std::vector<std::string>& AdMobWrapper::GetAdIds(AdType type) const {
  static const std::vector<std::string> none;
  switch (type) {
    case AdType::None:
      return none;
    case AdType::Banner:
      return Banner.adUnitIds;
    case AdType::Interstitial:
      return Interstitial.adUnitIds;
    case AdType::RewardedVideo:
      return RewardedVideo.adUnitIds;
  }
  Log::Error("MultiIdNetworkWrapper::GetAdIds() placementType {} is not known.", static_cast<int>(type));
  return none;
}

void AdsConfiguration::LoadBaseConfig() {
  const auto content = Encryption::GetCheckedJsonData(ConfigurationFileName);
  if (!content) LogLoadError(content.error());
  if (content && !content->IsNull()) UpdateContent(*content);
}

float AdsConfiguration::GetInterstitialPlacementProbability(InterstitialPlacement placement) const {
  return Configuration() ? ChanceOf(Configuration()->InterstitialPlacementProbabilities, placement) : 0;
}

float AdsConfiguration::GetRewardedPlacementProbability(RewardedPlacement placement) const {
  if (!Configuration() || !Configuration()->RewardedPlacementProbabilities) return 0;
  const float* chance = Configuration()->RewardedPlacementProbabilities->Find(placement);
  return chance ? *chance : ChanceOf(Configuration()->ChestRewardedPlacementProbabilities, placement);
}

// --- ids

const AdMobWrapper* AdsConfiguration::FindNetwork(AdNetworkType network, std::string_view operation) const {
  if (!Configuration() || network == AdNetworkType::None || network == AdNetworkType::Fake) return nullptr;
  if (network == AdNetworkType::AdMob) return &Configuration()->AdMob;
  Log::Error("AdsConfigurationWrapper::{}() networkType {} is not known.", operation,
             static_cast<int>(network));
  return nullptr;
}

std::string AdsConfiguration::GetAdUnitID(AdNetworkType network) const {
  const AdMobWrapper* ads = FindNetwork(network, "GetAdUnitID");
  return ads && !ads->adUnitIds.empty() ? ads->adUnitIds.front() : "";
}

std::vector<std::string> AdsConfiguration::GetAdIds(AdNetworkType network, AdType type) const {
  const AdMobWrapper* ads = FindNetwork(network, "GetAdIds");
  return ads ? ads->GetAdIds(type) : std::vector<std::string>();
}

std::string AdsConfiguration::GetAdId(AdNetworkType network, AdType type, int flowIndex) const {
  const AdMobWrapper* ads = FindNetwork(network, "GetAdId");
  if (!ads || ads->GetAdIds(type).empty()) return "";
  return ads->GetAdIds(type)[static_cast<std::size_t>(flowIndex) % ads->GetAdIds(type).size()];
}

std::vector<TestAdGroup> AdsConfiguration::GetTestAdGroups(AdNetworkType network) const {
  std::vector<TestAdGroup> groups;
  if (!Configuration()) return groups;
  std::ranges::copy_if(Configuration()->testAdGroups, std::back_inserter(groups),
                       [network](const TestAdGroup& group) { return group.networkType == network; });
  return groups;
}

std::vector<std::string> AdsConfiguration::GetTestDeviceIds() const {
  return Configuration() ? Configuration()->testDeviceIds : std::vector<std::string>();
}

// --- header bidding

bool AdsConfiguration::EnableAmazonTesting() const {
  return game_ && game_->GetConfigValue(&ConfigurationDelta::enableAmazonTesting).value_or(false);
}

std::string AdsConfiguration::ExperimentText(std::optional<std::string> ConfigurationDelta::* text) const {
  const auto isSaid = [](const std::string& value) { return !value.empty(); };
  return game_ ? game_->GetConfigValue(text, isSaid).value_or("") : "";
}

std::string AdsConfiguration::AmazonAppId() const {
  return ExperimentText(&ConfigurationDelta::amazonAppID_Google);
}

std::string AdsConfiguration::GetAmazonAdUUID(AdType type) const {
  switch (type) {
    case AdType::Banner:
      return ExperimentText(&ConfigurationDelta::amazonBannerUUID_Google);
    case AdType::Interstitial:
      return ExperimentText(&ConfigurationDelta::amazonInterstitialUUID_Google);
    case AdType::RewardedVideo:
      return ExperimentText(&ConfigurationDelta::amazonRewardedUUID_Google);
    default:
      return "";
  }
}

}  // namespace Quorvel
