#pragma once

#include "tutorial/GameFTUEBehaviour.h"

namespace Quorvel {

// The player has just drawn though a card fitted: one undo is free and brings it back.
class FTUE_FeatureUndo : public GameFTUEBehaviour {
  COMPONENT_BODY(FTUE_FeatureUndo)
 public:
  static bool CanRunUndoFTUE();  // twice in a player's life, with the one inside the third level
  bool IsDue() const;            // a missed card lies there still, and the draw can be undone
  bool IsRunnable() const override;
  Routine Run() override;
  Routine ShowAndForceUndo();
  float GetBestPosition() const;  // of the bubble: near the missed cards, never on them

 private:
  std::vector<Handle<View::CardView>> MissedCards() const;  // that are still seen

  Tutorial::PopupData popup_;
};

}  // namespace Quorvel
