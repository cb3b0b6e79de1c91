/*
 * Lists for ENUM the goods that are counted and those that are used at once.
 */
#include "core/types/GoodTypes.h"

#include "base/Types.h"

namespace Quorvel {

// A place in this list isn't the number: LoginStreakKey stands tenth, but is 100.
ENUM(GoodTypes, Gold, FreePlay, Wildcard, CardDraw, Undo, RefillRewardUpgrade, Diamond, Dice, Globe,
     LoginStreakKey)
ENUM(ImmediateGoodTypes, WildcardImmediate, CardDrawImmediate, UndoImmediate, LevelEntry, ClubCreate,
     ClubUpdate, MissionChange, BattlePassGoldenActivation)

}  // namespace Quorvel
