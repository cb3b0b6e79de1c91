#pragma once

#include <functional>
#include <string>

#include "core/types/AdTypes.h"

// Stands for the ads: none is ever ready.
namespace Quorvel {

class YieldButton;

namespace AdHandler {
// Tells at once, or when it has been loaded, whether the placement has an ad for the button.
inline bool BindRewardedAdToYieldLoading(YieldButton*, RewardedPlacement,
                                         const std::function<void(bool)>& onAdLoaded, bool /*forceRefresh*/,
                                         bool /*isActiveByDefault*/, bool /*fromFailedState*/) {
  if (onAdLoaded) onAdLoaded(false);
  return false;
}
inline void SetAdUnresponsive(YieldButton*, RewardedPlacement) {}
}  // namespace AdHandler

// The popup that offers new cards for an ad. It calls the action when the player has seen one.
namespace PopUpCardDrawAd {
inline void Show(const std::function<void()>& /*adResultCallback*/) {}
}  // namespace PopUpCardDrawAd

enum class InterstitialResult { NotAllowed, NotLoaded, Closed, TimedOut };
namespace InterstitialAd {
inline void ShowAd(const std::string& /*placement*/, const std::function<void(InterstitialResult)>& onEnd) {
  onEnd(InterstitialResult::NotAllowed);
}
}  // namespace InterstitialAd

// How likely the player is to buy, and what follows for ads and levels.
namespace PayerPrediction {
inline double GetDifficultyByPayerPrediction() { return 1; }
inline void DropClientPercentileDown() {}
inline bool IsInterstialDelayOver() { return false; }
inline bool IsInterstitialCooldownOver() { return false; }
inline void RestartInterstitialCooldown() {}
}  // namespace PayerPrediction

}  // namespace Quorvel
