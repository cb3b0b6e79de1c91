#pragma once

#include "framework/config/GameConfigBehaviour.h"
#include "meta/ads/none/NoAds.h"
#include "player/Lookups.h"

namespace Quorvel {

// For tests that want nothing offered.
struct NoAds : Ads::None::AdProvider {
  NoAds() : AdProviderOf(Lookups::Config().AdsConfiguration()) {}
  Service<IAdProvider> Provided{*this};
};

// Has a rewarded ad for every button of the game, and answers when the test says so.
struct ReadyRewardedAds : Ads::None::AdIntegration<IRewardedAdIntegration> {
  using AdIntegration::AdIntegration;
  bool IsLoaded() const override { return HasAd; }
  bool AllowShow() const override { return true; }
  void ShowAd(const std::string&, std::function<void(RewardedResult)> callback) override {
    OnResult = std::move(callback);
  }
  void End(bool isRewarded) const {
    if (isRewarded) OnResult(RewardedResult::Rewarded);
    OnResult(RewardedResult::Closed);
  }
  bool HasAd = true;
  std::function<void(RewardedResult)> OnResult;
};

// Once the game is there.
struct ReadyAds : Ads::AdProviderOf<AdNetworkType::Fake, Ads::None::BannerAdIntegration,
                                    Ads::None::AdIntegration<IInterstitialAdIntegration>, ReadyRewardedAds> {
  ReadyAds() : AdProviderOf(Lookups::Config().AdsConfiguration()) {
    Json always = Json::MakeObject();
    for (const auto& [place, number] : Types::FindEnum(typeid(RewardedPlacement))->Members)
      always.Set(place, 1);
    Json document = Json::MakeObject();
    document.Set("RewardedPlacementProbabilities", always);
    Lookups::Config().AdsConfiguration().LoadFromJson(document);
  }
  Service<IAdProvider> Provided{*this};
};

}  // namespace Quorvel
