#include "tutorial/GuidingFTUE.h"

#include "engine/Engine.h"
#include "level/GameController.h"
#include "presentation/popups/PopupManager.h"
#include "tutorial/FTUE_FeatureDrawNewCards.h"
#include "tutorial/FTUEManager.h"

namespace Quorvel {

COMPONENT(GuidingFTUE, GameFTUEBehaviour, FIELDS(secondsUntilHelp_))

Busy GuidingFTUE::ForbidNeedlessDraws() const {
  Model().AllowDrawWhilePlayableExists = false;
  return Busy([level = Handle<GameController>(Level())] {
    if (level && level->Model()) level->Model()->AllowDrawWhilePlayableExists = true;
  });
}

void GuidingFTUE::BeginGuidance(int amountOfForcedHelps) {
  forcedHelps_ = amountOfForcedHelps;
  nextHintAt_ = GetEngine().UnscaledTime() + secondsUntilHelp_;
  lastInteractionAt_ = Model().LastInteractionAt = std::nullopt;
}

bool GuidingFTUE::IsHelpDue() {
  const std::optional<std::int64_t> interaction = Model().LastInteractionAt;
  if (interaction != lastInteractionAt_) nextHintAt_ = GetEngine().UnscaledTime() + secondsUntilHelp_;
  lastInteractionAt_ = interaction;
  const bool wasDrawRefused = interaction == 0;
  return forcedHelps_ > 0 || wasDrawRefused || GetEngine().UnscaledTime() > nextHintAt_;
}

Routine GuidingFTUE::GuideOnce() {
  if (PopupManager::Instance().GetCurrentPopup()) {  // an offer: the table isn't his now
    nextHintAt_ = GetEngine().UnscaledTime() + secondsUntilHelp_;
    co_yield Commands::WaitForSeconds(0.1);
    co_return;
  }
  auto* drawNewCards = Object().Get<FTUE_FeatureDrawNewCards>();
  if (Manager().CanStartFTUE(drawNewCards, false, true)) co_yield Manager().RunFTUE(*drawNewCards);
  if (!IsHelpDue()) {
    co_yield Commands::WaitForSeconds(0.1);
    co_return;
  }
  const Busy blocked = Manager().BlockGame();
  co_yield WaitForHelpPlayed();
  BeginGuidance(std::max(forcedHelps_ - 1, 0));
}

Routine GuidingFTUE::WaitUntilWithGuidance(std::function<bool()> whilePredicate, int amountOfForcedHelps) {
  BeginGuidance(amountOfForcedHelps);
  while (!IsLevelOver() && whilePredicate()) co_yield GuideOnce();
  co_yield Manager().HidePopupAndWaitFor();
}

}  // namespace Quorvel
