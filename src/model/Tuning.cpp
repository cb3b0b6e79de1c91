#include "model/Tuning.h"

#include "base/Types.h"

namespace Quorvel {

RECORD(LevelTuning, minLevel, hitOnCardDraw, missedCardPunishmentChances, stockSameCardRejectChance,
       remainingCardsCount)
RECORD(Cost, levelEntry, wildcard, undo, cardDraw)
RECORD(LevelScore, absoluteLevelIndex, score)

}  // namespace Quorvel
