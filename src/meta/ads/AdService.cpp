/*
 * Chooses the ad provider when the component wakes, offers it as the IAdProvider service and
 * passes each frame on to it. The network type comes from the component's field unless the
 * developer tools have chosen another. OnWake only builds the provider; it doesn't call
 * Initialize.
 */
#include "meta/ads/AdService.h"

#include "core/services/DeveloperTools.h"
#include "meta/ads/admob/AdMobProvider.h"
#include "meta/ads/fake/FakeAds.h"
#include "meta/ads/none/NoAds.h"
#include "meta/ads/picture/PictureNetwork.h"
#include "player/configuration/GameConfigBehaviour.h"
#include "player/Lookups.h"
#include "player/UserSettings.h"

namespace Quorvel {

COMPONENT(AdService, Component, FIELDS(networkType_))

void AdService::OnWake() {
  AdsConfiguration& configuration = Lookups::Config().AdsConfiguration();
  if (const auto* tools = Service<IDeveloperTools>::Get())
    networkType_ = tools->ChosenAds().value_or(networkType_);
  if (networkType_ == AdNetworkType::AdMob) {
    auto* network = Service<Ads::AdMob::IAdNetwork>::Get();
    // The provider gets the network by reference, so picture_ is declared before provider_ and is
    // destroyed after it.
    if (!network) network = (picture_ = std::make_unique<Ads::PictureNetwork>()).get();
    provider_ = std::make_unique<Ads::AdMob::AdProvider>(configuration, *network);
  } else if (networkType_ == AdNetworkType::Fake) {
    provider_ = std::make_unique<Ads::Fake::AdProvider>(configuration);
  } else {
    provider_ = std::make_unique<Ads::None::AdProvider>(configuration);
  }
  // Needs provider_ to be set; being declared later, service_ is destroyed before the provider it
  // refers to.
  service_.emplace(*provider_);

  // Whoever buys something sees no more ads that nobody asked for, from then on.
  Setting<bool>& isPayer = Lookups::Settings().IsPayer;
  payerChanged_ = isPayer.Changed.Subscribe([this, &isPayer](Setting<>&) {
    if (isPayer.Value()) provider_->Interstitial().DestroyLoadedAds();
  });
}

}  // namespace Quorvel
