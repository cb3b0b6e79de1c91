#pragma once

#include "engine/scene/Component.h"
#include "ui/ILevelController.h"

namespace Quorvel {

// Stands for the level: it ends a moment after its start, won unless said otherwise. A win counts everywhere
// as that of a played level does.
class QuickLevel : public Component, public ILevelController {
  COMPONENT_BODY(QuickLevel)
 public:
  void StartCurrentLevel(OnEnd levelEndgameAction, int currentBooster) override;
  void SetGameTexture() override {}
  void ResetView() override {}

  inline static LevelEndgame::EndgameState Outcome = LevelEndgame::EndgameState::Won;

 private:
  Routine Play(OnEnd end);
};

}  // namespace Quorvel
