#pragma once

#include "meta/ads/AdProvider.h"

namespace Quorvel::Ads::None {

// Nothing ever loads, and whoever asks is told at once that nothing may be shown.
template <class Interface>
class AdIntegration : public Interface {
 public:
  using typename Interface::Result;
  explicit AdIntegration(AdProvider&) {}

  bool IsLoading() const override { return false; }
  bool IsLoaded() const override { return false; }
  bool IsShowingAd() const override { return false; }
  bool AllowShow() const override { return false; }
  void ShowAd(const std::string&, std::function<void(Result)> callback) override {
    if (callback) callback(Result::NotAllowed);
  }
  void LoadAd() override {}
  void DestroyLoadedAds() override {}
  void OnFrame() {}
};

struct BannerAdIntegration : AdIntegration<IBannerAdIntegration> {
  using AdIntegration::AdIntegration;
  bool IsAvailable() const override { return false; }
  BannerRect Rect() const override { return {}; }
  void SetRect(const BannerRect&) override {}
  void Show() override {}
  void Hide() override {}
  void Destroy() override {}
};

using AdProvider =
    AdProviderOf<AdNetworkType::None, BannerAdIntegration, AdIntegration<IInterstitialAdIntegration>,
                 AdIntegration<IRewardedAdIntegration>>;

}  // namespace Quorvel::Ads::None
