#pragma once

#include "meta/ads/BannerAds.h"

namespace Quorvel::Ads::Fake {

// Ads for developers: always there where the game allows them, and a popup asks what becomes of each.
template <class Interface>
class AdIntegration : public Ads::AdIntegration<Interface> {
 public:
  using Base = Ads::AdIntegration<Interface>;
  using Base::Base;
  using typename Base::Callback;
  void LoadAd() override;

 protected:
  bool CanLoad() const override;
  void ShowAdInternal(const std::string& placement, Callback callback) override;
};

extern template class AdIntegration<IBannerAdIntegration>;
extern template class AdIntegration<IInterstitialAdIntegration>;
extern template class AdIntegration<IRewardedAdIntegration>;

using AdProvider =
    AdProviderOf<AdNetworkType::Fake, BannerAds<AdIntegration<IBannerAdIntegration>>,
                 AdIntegration<IInterstitialAdIntegration>, AdIntegration<IRewardedAdIntegration>>;

}  // namespace Quorvel::Ads::Fake
