#pragma once

#include "tutorial/GuidingFTUE.h"

namespace Quorvel {

// The third level explains gold on cards, then stays with the player to its end.
class FTUE_LevelThree : public GuidingFTUE {
  COMPONENT_BODY(FTUE_LevelThree)
 public:
  std::optional<int> RunOnLevelNumber() const override { return 3; }
  GameConstraints Constraints() const override { return GameConstraints::ForcePlayableCardWithGold; }
  bool IsRunnable() const override;
  bool CanStartWithDefinition(const GameDefinition& definition) const override;
  Routine Run() override;

 private:
  Highlightables OpenCardsWithGold() const;
  Routine WaitUntilLevelIsFinishedWithGuidance();

  Tutorial::PopupData gold1_, gold2_;
};

}  // namespace Quorvel
