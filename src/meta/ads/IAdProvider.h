#pragma once

#include "core/services/Service.h"
#include "core/types/AdTypes.h"
#include "meta/ads/IAdIntegration.h"

namespace Quorvel {

// Where the game finds its ads: Service<IAdProvider>::Get(), none in tests that provide no one. What offers
// an ad for a reward goes through AdHandler.
class IAdProvider {
 public:
  virtual ~IAdProvider() = default;

  Event<bool> ShowingFullscreenAdChanged;
  virtual bool IsShowingFullscreenAd() const = 0;  // a banner isn't one

  virtual AdNetworkType NetworkType() const = 0;
  virtual IBannerAdIntegration& Banner() = 0;
  virtual IInterstitialAdIntegration& Interstitial() = 0;
  virtual IRewardedAdIntegration& Rewarded() = 0;

  virtual void Initialize() = 0;  // once it is known what the player agreed to; a second call does nothing
  virtual bool Initialized() const = 0;
  virtual void SetConsent(bool consent) = 0;

  // The window in which developers look into the network. It tells how it ended: with an error, or none.
  using OnInspected = std::function<void(const std::string& error)>;
  virtual void OpenInspector(const OnInspected& onClosed) { onClosed("this network has none"); }
};

}  // namespace Quorvel
