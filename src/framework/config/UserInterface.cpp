#include "framework/config/UserInterface.h"

#include "base/Types.h"

namespace Quorvel {

RECORD(UserInterface::Product, bundleId, spriteId, flag)
RECORD_OF(UserInterface::GemProduct, UserInterface::Product, locaTag)
RECORD(UserInterface::Shop, tier, products)
RECORD(UserInterface::GemShop, maxDistanceToEndgame, products)
RECORD(UserInterface::Club, createClubCosts, updateClubCosts, requestFreePlaysMaximum,
       requestFreePlaysHelpGold, contributeToWeeklyStat)
RECORD(UserInterface::RateMe, allowed, liteAllowed, minLevelIndex)
RECORD(UserInterface::Tournaments, sharedLeagues)
RECORD(UserInterface, shop, gemShop, club, rateMe, tournaments)

}  // namespace Quorvel
