#pragma once

#include "base/Handle.h"
#include "meta/ads/IAdProvider.h"

namespace Quorvel {

class AdsConfiguration;

namespace Ads {

// The single owner of a network's three kinds of ads. It starts the network once, when it is known what the
// player agreed to; before that nothing loads.
class AdProvider : public IAdProvider, public Tracked {
 public:
  explicit AdProvider(AdsConfiguration& configuration) : configuration_(configuration) {}

  void Initialize() override;
  bool Initialized() const override { return isInitialized_; }
  void SetConsent(bool) override {}
  virtual void OnFrame() = 0;

  const AdsConfiguration& Configuration() const { return configuration_; }

 protected:
  // Calls back on the main thread when the network is ready.
  virtual void InitializeInternally(std::function<void()> callback) { callback(); }

 private:
  void OnInitialized();

  AdsConfiguration& configuration_;
  bool isInitialized_ = false, isInitializing_ = false;
  Subscription interstitialShown_, rewardedShown_;
};

// One for each network: the classes of its three kinds are all that differs.
template <AdNetworkType Network, class BannerAds, class InterstitialAds, class RewardedAds>
class AdProviderOf : public AdProvider {
 public:
  template <class... A>
  explicit AdProviderOf(AdsConfiguration& configuration, A&... network)
      : AdProvider(configuration),
        banner_(*this, network...),
        interstitial_(*this, network...),
        rewarded_(*this, network...) {}
  AdNetworkType NetworkType() const override { return Network; }
  BannerAds& Banner() override { return banner_; }
  InterstitialAds& Interstitial() override { return interstitial_; }
  RewardedAds& Rewarded() override { return rewarded_; }
  bool IsShowingFullscreenAd() const override {
    return interstitial_.IsShowingAd() || rewarded_.IsShowingAd();
  }
  void OnFrame() override {
    banner_.OnFrame();
    interstitial_.OnFrame();
    rewarded_.OnFrame();
  }

 private:
  BannerAds banner_;
  InterstitialAds interstitial_;
  RewardedAds rewarded_;
};

}  // namespace Ads
}  // namespace Quorvel
