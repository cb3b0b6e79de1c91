#include "core/types/ProgressMap.h"

#include "base/Types.h"

namespace Quorvel {

RECORD(ProgressMap::Path, releaseTimestamp, startLevelIndex, levelCount, hardLevels, rewards,
       completionReward, starsToComplete, locaTag, addressableName, isGolden)
RECORD(ProgressMap, paths)

}  // namespace Quorvel
