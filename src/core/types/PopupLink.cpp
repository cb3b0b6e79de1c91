#include "core/types/PopupLink.h"

#include "base/Types.h"

namespace Quorvel {

ENUM(PopupLink, None, Shop, PiggyBank, WeeklyTournament, Club, Test, BattlePass, Offer, Collectables,
     WinStreak, ClubChest, Garden)

}  // namespace Quorvel
