#pragma once

#include "meta/ads/admob/AdMobIntegration.h"
#include "meta/ads/BannerAds.h"

namespace Quorvel::Ads::AdMob {

// Networks place banners at whole pixels, and choose their size.
class BannerAdIntegration : public BannerAds<AdIntegration<IBannerAdIntegration>> {
 public:
  using BannerAds::BannerAds;
  void SetRect(const BannerRect& rect) override {
    BannerAds::SetRect({.x = std::nearbyint(rect.x), .y = std::nearbyint(rect.y)});
  }
};

// The ads of one network, which outlives this.
class AdProvider : public AdProviderOf<AdNetworkType::AdMob, BannerAdIntegration, InterstitialAdIntegration,
                                       RewardedAdIntegration> {
 public:
  AdProvider(AdsConfiguration& configuration, IAdNetwork& network)
      : AdProviderOf(configuration, network), network_(network) {}

  void SetConsent(bool consent) override;
  void OpenInspector(const OnInspected& onClosed) override { network_.OpenInspector(onClosed); }

 protected:
  void InitializeInternally(std::function<void()> callback) override;

 private:
  void InitializeAPS();  // header bidding, when an experiment has it

  IAdNetwork& network_;
};

}  // namespace Quorvel::Ads::AdMob
