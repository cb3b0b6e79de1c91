#pragma once

#include <functional>
#include <string>

#include "base/Routine.h"

namespace Quorvel::AdHandler {

// The ad for free gold. Its gold and sticker packs are in the wallet when onRewarded is called, and popups
// show them; afterAd comes in any case, when the ad has ended. `place` is where the button stands: "Menu" or
// "Shop".
Routine ShowFreeGoldAd(std::string place, std::function<void()> afterAd = {},
                       std::function<void()> onRewarded = {});

}  // namespace Quorvel::AdHandler
