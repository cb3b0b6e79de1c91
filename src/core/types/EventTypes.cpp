/*
 * Lists the kinds of live events for ENUM, Theme being 0 and BattlePass 6.
 */
#include "core/types/EventTypes.h"

#include "base/Types.h"

namespace Quorvel {

ENUM(EventTypes, Theme, WinStreak, PlayApartTogether, PiggyBank, BoardGame, LuckyWheel, BattlePass)

}  // namespace Quorvel
