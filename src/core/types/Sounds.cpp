#include "core/types/Sounds.h"

#include "base/Types.h"

namespace Quorvel {

ENUM(SoundEffectType, None, QUORVEL_SOUND_EFFECTS)
ENUM(FireSoundEffectType, DestroyCurtain, MatchedCard, MissedPlayableCard, Undo, AddChestGold,
     ComboRewardExtraCard, ComboRewardDoubleExtraCard, ComboRewardExtraWildcard,
     ComboRewardDoubleExtraWildcard)
ENUM(MusicType, None, Menu, InGame, Collectables, Win, Lose, WorldChange, WinStreakFlyingHigh,
     WinStreakFlyingHighLose, StartScreenJingle, CollectablesOverStart, CollectablesOverProcess,
     WinStreakFlyingHighEntry, InGameHard, CrownRunLoop)

}  // namespace Quorvel
