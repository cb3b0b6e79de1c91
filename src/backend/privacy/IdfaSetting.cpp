#include "backend/privacy/IdfaSetting.h"

#include "base/Types.h"

namespace Quorvel {

ENUM(IdfaPlacement, None, OnAppStart, BeforeRewardedAd, AfterRewardedAd)
ENUM(PlatformContentStates, FullyAllowed, LiteAllowed, NotAllowed)
RECORD(IdfaCooldown, levels, placement)
RECORD(IdfaConfiguration, platformContentState, incentivizedBundleId, initialPlacement, cooldown)

}  // namespace Quorvel
