#pragma once

#include "engine/text/Label.h"

namespace Quorvel {

// Pushes the features around the levels forward without playing.
class DebugEventCommands : public Component {
  COMPONENT_BODY(DebugEventCommands)
 public:
  void ResetActiveMissions();
  void FinishActiveMissions();
  void FinishActiveMissionsTillReward();  // all, and only one more is missing for the pack
  void FinishActiveME();
  void SetShortGoldenGarden();  // full in 20 seconds

  void IncreaseWinStreakRank();
  void DecreaseWinStreakRank();
  void ResetWinStreakRank();

  void SetPiggyToBeBuyable(bool full);
  void FillPiggy() { SetPiggyToBeBuyable(true); }
  void FillPiggyToMinimum() { SetPiggyToBeBuyable(false); }

  void BattlePassCollectPoints();
  void BattlePassFinishStage();

 protected:
  void OnEnabled() override { UpdateStreak(); }

 private:
  void UpdateStreak();

  Handle<Label> streakText_;
};

}  // namespace Quorvel
