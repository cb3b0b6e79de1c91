/*
 * Lists the enumerators of the ad enumerations for ENUM, in the header's order.
 */
#include "core/types/AdTypes.h"

#include "base/Types.h"

namespace Quorvel {

// Numbers mean something only together with their type: EndgameWon is 3 among the rewarded
// placements and 0 among the interstitial ones.
ENUM(AdType, None, Banner, Interstitial, RewardedVideo)
ENUM(AdNetworkType, None, Fake, AdMob)
ENUM(RewardedPlacement, DailyReward, FreeGold, GardenReward, EndgameWon, EndgameLost, CardDraw, StarChest,
     WorldChest, ClubChest, TournamentStarsChest, TournamentFlowersChest, Shared)
ENUM(InterstitialPlacement, EndgameWon, EndgameLost, Shared)

}  // namespace Quorvel
