/*
 * Lists the values of the three result enums for ENUM, in the order of their declarations.
 */
#include "meta/ads/AdResults.h"

#include "base/Types.h"

namespace Quorvel {

ENUM(BannerResult, NotAllowed, NotLoaded, Available, Shown, Hidden, Destroyed)
ENUM(InterstitialResult, NotAllowed, NotLoaded, Closed, TimedOut)
ENUM(RewardedResult, NotAllowed, NotLoaded, NotShown, Rewarded, Closed, TimedOut)

}  // namespace Quorvel
