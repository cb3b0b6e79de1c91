#pragma once

#include "tutorial/GameFTUEBehaviour.h"

namespace Quorvel {

// A lesson that stays with the player for a while and shows a move when he hesitates.
class GuidingFTUE : public GameFTUEBehaviour {
  COMPONENT_BODY(GuidingFTUE)
 protected:
  // While the condition holds and the level goes on; then the bubble goes. So many moves are shown at once,
  // each later one after `secondsUntilHelp` in which the player did nothing, or when he wants to draw though
  // a card fits.
  Routine WaitUntilWithGuidance(std::function<bool()> whilePredicate, int amountOfForcedHelps = 0);
  // The same for one moment: helps if help is due, else waits a little.
  Routine GuideOnce();
  void BeginGuidance(int amountOfForcedHelps = 0);
  // The stock may only be drawn from when no card fits.
  [[nodiscard]] Busy ForbidNeedlessDraws() const;

 private:
  bool IsHelpDue();

  int secondsUntilHelp_ = 8;
  int forcedHelps_ = 0;
  double nextHintAt_ = 0;  // in unscaled time
  std::optional<std::int64_t> lastInteractionAt_;
};

}  // namespace Quorvel
