#include "standins/Ads.h"

#include "presentation/flow/WaitFor.h"
#include "ui/widgets/YieldButton.h"

namespace Quorvel {

bool AdHandler::BindRewardedAdToYieldLoading(YieldButton* button, RewardedPlacement placement,
                                             const std::function<void(bool)>& onAdLoaded, bool, bool, bool) {
  IRewardedAds* ads = Service<IRewardedAds>::Get();
  const bool isReady = ads && ads->IsReady(placement);
  if (button) {
    button->CanBeUnlockedAfterYield = true;
    button->SetIsYielding(false);
    button->Object().SetActive(isReady);
  }
  if (onAdLoaded) onAdLoaded(isReady);
  return isReady;
}

Routine RewardedAds::ShowAdAndWait(std::string placement, std::function<void()> onRewarded,
                                   std::function<void()> onNotRewarded) {
  const Answer<bool> isRewarded;
  constexpr double longestAd = 300;
  if (IRewardedAds* ads = Service<IRewardedAds>::Get()) {
    ads->Show(placement, [isRewarded](bool outcome) { isRewarded.Give(outcome); });
    co_yield WaitFor(isRewarded, longestAd);
  }
  isRewarded.Get() && *isRewarded.Get() ? onRewarded() : onNotRewarded();
}

}  // namespace Quorvel
