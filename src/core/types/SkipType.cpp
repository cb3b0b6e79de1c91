#include "core/types/SkipType.h"

#include "base/Types.h"

namespace Quorvel {

ENUM(SkipType, LevelEnd, Stickers, Mission, Streak, LevelStartStreak)

}  // namespace Quorvel
