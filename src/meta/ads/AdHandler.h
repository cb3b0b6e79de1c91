#pragma once

#include <functional>
#include <string>

#include "base/Routine.h"
#include "core/types/AdTypes.h"
#include "core/types/Bundle.h"

namespace Quorvel {

class YieldButton;

// What every button that offers gold, cards or the like for an ad has in common.
namespace AdHandler {

inline constexpr double BindDelay = 0.5;  // seconds, after an ad that brought nothing
// Seconds, for a hidden button; later ads don't show it.
inline constexpr double DefaultAdButtonAwaitTimeinSeconds = 5;

struct BindOptions {
  bool forceRefresh = true;        // draws anew whether this place offers one
  bool isActiveByDefault = false;  // seen, with a spinner, while the ad loads; else hidden until it has
  bool fromFailedState = false;    // after an ad that brought nothing: begins a moment later
};
// Hides the button when the place offers no ad now, and else lets it wait for one. Says at once whether there
// is one, and once more when it has loaded. Without a button it only asks. Returns false when nothing is
// offered, and when it begins later.
bool BindRewardedAdToYieldLoading(YieldButton* button, RewardedPlacement placement,
                                  const std::function<void(bool)>& onAdLoaded = {},
                                  const BindOptions& options = {});
// The button waits no longer and can't be tapped, whatever still loads.
void SetAdUnresponsive(YieldButton* button, RewardedPlacement placement);

// What the tap on such a button does: shows the ad, and calls onRewarded when it has been seen, whatever has
// become of the screen meanwhile. Goods go into the wallet there, before anything flies. Else the button is
// offered again, by onNotRewarded if there is one, unless its popup has closed.
Routine OnAdButton(YieldButton* button, RewardedPlacement placement, std::function<void()> onRewarded,
                   std::function<void()> onNotRewarded = {});

// What the ad for free gold brings now: gold and sticker packs.
Bundle FreeGold();
// That ad. What the player was shown is in the wallet when onRewarded is called, and popups show it; afterAd
// comes in any case, when the ad has ended. `place` is where the button stands: "Menu" or "Shop".
Routine ShowFreeGoldAd(std::string place, Bundle shown, std::function<void()> afterAd = {},
                       std::function<void()> onRewarded = {});

}  // namespace AdHandler
}  // namespace Quorvel
