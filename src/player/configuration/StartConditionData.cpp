#include "player/configuration/StartConditionData.h"

#include "base/Types.h"

namespace Quorvel {

RECORD(LevelConditionData, onLevelWon, onLevelLost, onWatchedInterstitial)
RECORD(StartConditionData, reachedLevelNumber, onlyNonPayers, returnToMenu)

}  // namespace Quorvel
