#include "tutorial/FTUE_LevelThree.h"

#include "level/ChestViewNew.h"
#include "level/GameController.h"
#include "tutorial/FTUE_FeatureUndo.h"
#include "tutorial/FTUEManager.h"

namespace Quorvel {

COMPONENT(FTUE_LevelThree, GuidingFTUE, FIELDS(gold1_, gold2_))

bool FTUE_LevelThree::IsRunnable() const {
  return GuidingFTUE::IsRunnable() && FTUE_FeatureUndo::CanRunUndoFTUE();
}
bool FTUE_LevelThree::CanStartWithDefinition(const GameDefinition&) const {
  return FTUE_FeatureUndo::CanRunUndoFTUE();
}

Highlightables FTUE_LevelThree::OpenCardsWithGold() const {
  Highlightables found;
  for (const Card* card : Model().Board().UnblockedCards()) {
    const View::CardView* view = card->DistributedGold > 0 ? ViewOf(*card) : nullptr;
    if (view) found.push_back(view->GetHighlightable());
  }
  return found;
}

Routine FTUE_LevelThree::Run() {
  co_yield WaitUntilLevelShows();
  co_yield Commands::WaitForSeconds(0.1);
  co_yield WaitForMoment([this] { return !OpenCardsWithGold().empty(); });
  if (!IsLevelOver()) {
    const Busy blocked = Manager().BlockGame();
    Manager().AddHighlighting(OpenCardsWithGold(), limeGreen);
    co_yield Manager().ShowPopupAndWaitForAnyTouch(gold1_, {});
    auto* chest = Level().View().Chest().Object().Get<View::Highlightable>();
    co_yield Manager().ShowPopupAndWaitForAnyTouch(gold2_, {chest});
  }
  co_yield WaitUntilLevelIsFinishedWithGuidance();
}

Routine FTUE_LevelThree::WaitUntilLevelIsFinishedWithGuidance() {
  bool hasMissed = false;
  BeginGuidance();
  while (!IsLevelOver()) {
    std::vector<int>& missed = Model().Board().LastMissedCards;
    if (const bool now = !missed.empty(); hasMissed != now) {
      hasMissed = now;
      if (!now) continue;
      if (auto* undo = Object().Get<FTUE_FeatureUndo>(); undo->IsDue()) {
        co_yield undo->ShowAndForceUndo();
        BeginGuidance();
      } else {
        missed.clear();
      }
    } else if (now) {
      co_yield Commands::WaitForSeconds(0.1);
    } else {
      co_yield GuideOnce();
    }
  }
  co_yield Manager().HidePopupAndWaitFor();
}

}  // namespace Quorvel
