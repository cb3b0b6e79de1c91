#include "framework/config/AdsConfiguration.h"

#include "core/Encryption.h"

namespace Quorvel {

RECORD(MultiIdAdWrapper, adUnitIds)
RECORD_OF(AdMobWrapper, MultiIdAdWrapper, Banner, Interstitial, RewardedVideo)
RECORD(TestAdGroup, networkType, type, provider, adUnitId)
RECORD(AdsConfigurationWrapper, AdMob, InterstitialPlacementProbabilities, RewardedPlacementProbabilities,
       ChestRewardedPlacementProbabilities, testAdGroups, testDeviceIds)

void AdsConfiguration::LoadBaseConfig() {
  const auto content = Encryption::GetCheckedJsonData(ConfigurationFileName);
  if (!content) LogLoadError(content.error());
  if (content && !content->IsNull()) UpdateContent(*content);
}

}  // namespace Quorvel
