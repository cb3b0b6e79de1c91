#pragma once

#include <functional>
#include <string>

#include "base/Event.h"
#include "meta/ads/AdResults.h"

namespace Quorvel {

// One kind of ad. It loads one at a time, ahead of its show. All calls and events belong to the main thread.
template <class T>
class IAdIntegration {
 public:
  using Result = T;
  virtual ~IAdIntegration() = default;

  Event<const std::string&> MessageLogged;  // what it does, for developers
  Event<> AdLoaded;
  Event<bool> ShowingAdChanged;

  virtual bool IsLoading() const = 0;
  virtual bool IsLoaded() const = 0;  // also while that ad is shown
  virtual bool IsShowingAd() const = 0;
  virtual bool AllowShow() const = 0;  // to this player

  // Shows the loaded ad. Without one it asks for the next and answers NotLoaded at once. Each result comes
  // once at most, and an end always comes.
  virtual void ShowAd(const std::string& placement, std::function<void(T)> callback) = 0;
  virtual void LoadAd() = 0;  // or, when that isn't possible now, some seconds later
  virtual void DestroyLoadedAds() = 0;
};

using IInterstitialAdIntegration = IAdIntegration<InterstitialResult>;
using IRewardedAdIntegration = IAdIntegration<RewardedResult>;

// Here ShowAd keeps the banner for a placement; it is seen from Show to Hide.
class IBannerAdIntegration : public IAdIntegration<BannerResult> {
 public:
  virtual bool IsAvailable() const = 0;  // kept for a placement
  virtual BannerRect Rect() const = 0;
  virtual void SetRect(const BannerRect& rect) = 0;
  virtual void Show() = 0;
  virtual void Hide() = 0;
  virtual void Destroy() = 0;
};

}  // namespace Quorvel
