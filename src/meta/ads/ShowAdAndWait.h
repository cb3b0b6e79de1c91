#pragma once

#include <functional>
#include <string>

#include "base/Routine.h"

namespace Quorvel {
namespace RewardedAd {

// Shows an ad and ends when it has; exactly one of the two is called, also when the routine was dropped
// meanwhile. Who has seen an ad whose end is never reported has earned the reward.
Routine ShowAdAndWait(std::string placement, std::function<void()> onRewarded,
                      std::function<void()> onNotRewarded);

}  // namespace RewardedAd

namespace InterstitialAd {

// Ends when the ad has, or at once when there is none.
Routine ShowAdAndWait(std::string placement);

}  // namespace InterstitialAd
}  // namespace Quorvel
