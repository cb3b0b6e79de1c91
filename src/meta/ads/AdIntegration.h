#pragma once

#include <set>

#include "base/Handle.h"
#include "meta/ads/Ad.h"
#include "meta/ads/AdProvider.h"

namespace Quorvel {

struct AnalyticsAdData;

namespace Ads {

// What all kinds of ads have in common: the one that is loaded, and the one that is shown, with whoever hears
// its results. However a shown ad ends, its caller hears that once; one whose network falls silent ends by
// itself or by a tap. All times are the engine's, as the device's clock may be set meanwhile.
template <class Interface>
class AdIntegration : public Interface, public Tracked {
 public:
  using Result = typename Interface::Result;
  using Callback = std::function<void(Result)>;

  static constexpr double OpeningTimeOut = 3, ClosedTimeOut = 2;  // seconds
  static constexpr int MaxDestroyFrameDelay = 30;                 // for a reward that comes after the end

  explicit AdIntegration(AdProvider& provider) : provider_(provider) {}

  bool IsLoading() const override { return isLoading_; }
  bool IsLoaded() const override { return loaded_ != nullptr; }
  bool IsShowingAd() const override { return shown_ != nullptr; }
  bool AllowShow() const override;  // who pays gets rewarded ads only
  void ShowAd(const std::string& placement, Callback callback) override;
  void DestroyLoadedAds() override { DestroyAd(loaded_); }

  virtual void OnFrame();

 protected:
  struct ShownAd {
    AdPtr Sender;
    std::string Placement;
    Callback OnResult;
    bool CanBeDestroyed = true;  // else its reward may still come
    std::set<Result> HandledCallbacks{};
    std::optional<double> OpensBy{}, OverlayAt{};
    bool IsAwaitingTap = false;
    std::optional<int> FramesToClose{};
  };
  // What an ad ends with that is taken away.
  static constexpr Result Destroyed = [] {
    if constexpr (requires { Result::Closed; }) {
      return Result::Closed;
    } else {
      return Result::Destroyed;
    }
  }();

  // Shows the loaded ad; none is shown now.
  virtual void ShowAdInternal(const std::string& placement, Callback callback) = 0;
  virtual bool CanLoad() const;
  std::string AdUnitId() const;

  void SetLoaded(AdPtr ad) { loaded_ = std::move(ad); }
  const AdPtr& GetLoaded() const { return loaded_; }
  void AddShowingAd(ShownAd ad);
  const AdPtr& GetShown() const;              // none when none is
  ShownAd* FindShown(const AdPtr& ad) const;  // none for any other ad
  void FireCallback(const AdPtr& ad, Result result, bool ignoreHandled = false);
  void BeginClosing(ShownAd& ad);
  // Takes it off the screen and forgets it. Who still waits for its end hears this one.
  void DestroyAd(const AdPtr& ad, Result end = Destroyed);

  static double Now();
  static AdType Type();
  std::shared_ptr<AnalyticsAdData> GenerateBaseAdData(const AdPtr& ad) const;
  // Only while a developer listens.
  void TriggerLogEvent(std::string_view step, const AdPtr& ad, std::string_view message = {}) const;

  AdProvider& provider_;
  bool isLoading_ = false;
  int flowIndex_ = 0;  // the place in the list of ids
  std::optional<double> loadingTimeOutAt_, nextLoadCheckAt_;

 private:
  void StepShownAd();
  void HandleAdTimedOut(bool hasOpened);

  AdPtr loaded_;  // also while it is shown
  std::unique_ptr<ShownAd> shown_;
};

extern template class AdIntegration<IBannerAdIntegration>;
extern template class AdIntegration<IInterstitialAdIntegration>;
extern template class AdIntegration<IRewardedAdIntegration>;

}  // namespace Ads
}  // namespace Quorvel
