#include "meta/ads/ShowAdAndWait.h"

#include "meta/ads/IAdProvider.h"
#include "meta/ads/PayerPredictionSetting.h"
#include "player/Lookups.h"
#include "player/UserSettings.h"
#include "presentation/flow/Answer.h"

namespace Quorvel {
namespace {

// Hears the results of one ad, which the caller may have stopped waiting for.
struct Outcome {
  std::function<void()> OnRewarded, OnNotRewarded;
  bool IsRewarded = false, IsDone = false;

  void Take(RewardedResult result) {
    using enum RewardedResult;
    if (result == Rewarded) {
      IsRewarded = true;  // the end follows
      if (Lookups::HasPlayer())
        Lookups::Settings().PayerPrediction->AdRewardedCooldown.SetValue(ToTicks(UtcNow()));
      return;
    }
    if (std::exchange(IsDone, true)) return;
    const bool isPaid = result == TimedOut || (result == Closed && IsRewarded);
    if (const auto& action = isPaid ? OnRewarded : OnNotRewarded) action();
  }
};

}  // namespace

Routine RewardedAd::ShowAdAndWait(std::string placement, std::function<void()> onRewarded,
                                  std::function<void()> onNotRewarded) {
  const auto outcome = std::make_shared<Outcome>(std::move(onRewarded), std::move(onNotRewarded));
  if (IAdProvider* ads = Service<IAdProvider>::Get()) {
    ads->Rewarded().ShowAd(placement, [outcome](RewardedResult result) { outcome->Take(result); });
  } else {
    outcome->Take(RewardedResult::NotAllowed);
  }
  while (!outcome->IsDone) co_yield {};
}

Routine InterstitialAd::ShowAdAndWait(std::string placement) {
  const Answer<InterstitialResult> end;  // each of them is one
  IAdProvider* ads = Service<IAdProvider>::Get();
  if (!ads) co_return;
  ads->Interstitial().ShowAd(placement, [end](InterstitialResult result) { end.Give(result); });
  while (!end.HasCome()) co_yield {};
}

}  // namespace Quorvel
