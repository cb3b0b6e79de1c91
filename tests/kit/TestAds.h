#pragma once

#include "meta/ads/none/NoAds.h"
#include "player/configuration/GameConfigBehaviour.h"
#include "player/Lookups.h"

namespace Quorvel {

// For tests that want nothing offered.
struct NoAds : Ads::None::AdProvider {
  NoAds() : AdProviderOf(Lookups::Config().AdsConfiguration()) {}
  Service<IAdProvider> Provided{*this};
};

// By place, for the ads' configuration.
inline Json AdsEverywhere() {
  Json always = Json::MakeObject();
  for (const auto& [place, number] : Types::FindEnum(typeid(RewardedPlacement))->Members)
    always.Set(place, 1);
  return always;
}

// Has an ad, and ends it when the test says so.
template <class Interface>
struct ReadyAd : Ads::None::AdIntegration<Interface> {
  using typename Ads::None::AdIntegration<Interface>::Result;
  using Ads::None::AdIntegration<Interface>::AdIntegration;
  bool IsLoaded() const override { return HasAd; }
  bool AllowShow() const override { return true; }
  void ShowAd(const std::string& placement, std::function<void(Result)> callback) override {
    Placement = placement;
    OnResult = std::move(callback);
  }
  void DestroyLoadedAds() override { HasAd = false; }
  void End(bool isRewarded = false) const {
    if constexpr (requires { Result::Rewarded; }) {
      if (isRewarded) OnResult(Result::Rewarded);
    }
    OnResult(Result::Closed);
  }
  bool HasAd = true;
  std::string Placement;
  std::function<void(Result)> OnResult;
};

// Offers them at every button. For a game that is there already.
struct ReadyAds : Ads::AdProviderOf<AdNetworkType::Fake, Ads::None::BannerAdIntegration,
                                    ReadyAd<IInterstitialAdIntegration>, ReadyAd<IRewardedAdIntegration>> {
  ReadyAds() : AdProviderOf(Lookups::Config().AdsConfiguration()) {
    Json document = Json::MakeObject();
    document.Set("RewardedPlacementProbabilities", AdsEverywhere());
    Lookups::Config().AdsConfiguration().LoadFromJson(document);
  }
  Service<IAdProvider> Provided{*this};
};

}  // namespace Quorvel
