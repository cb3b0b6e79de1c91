#include "level/LostLevel.h"

#include "meta/events/WinStreak.h"
#include "meta/events/WinStreakSetting.h"
#include "meta/microevents/MicroEventSetting.h"
#include "meta/missions/MissionsSetting.h"
#include "player/Lookups.h"
#include "player/UserProgress.h"

namespace Quorvel {

void CountLostLevel() {
  UpdateWinStreak(false);
  MissionsSetting::UpdateOnLevelLost();
  MicroEventSetting::UpdateOnLevelLost();
}

void CheckAppCloseInLevel() {
  UserProgress& progress = Lookups::Progress();
  if (!progress.MustBeWithinLevel.Value()) return;
  CountLostLevel();
  progress.WinStreak->ShowedRankLost();  // nobody saw it
  progress.WinStreak->ShowedNextRank();
  progress.MustBeWithinLevel.Reset();
}

}  // namespace Quorvel
