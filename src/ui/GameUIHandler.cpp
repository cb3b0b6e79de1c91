#include "ui/GameUIHandler.h"

#include "commands/TransformTweens.h"
#include "level/GameController.h"

namespace Quorvel {

COMPONENT(GameUIHandler, MenuUIHandler, FIELDS(gameController_, gameView_, cardsOffset_))

void GameUIHandler::Reset() {
  if (!IsAtRest()) {
    for (const CardPlace& place : positions_) {
      if (place.Card) place.Card->SetLocalPosition(place.Rest);
    }
  }
  MenuUIHandler::Reset();
  positions_.clear();
}

void GameUIHandler::HandleItems(const ClassInfo& popup, bool showIn,
                                std::vector<CommandDelegate> additionalCmds) {
  if (!CanShow(popup) || !gameController_->ViewInitPlaybackDone()) return;
  const bool wereAtRest = IsAtRest();
  if (wereAtRest) positions_.clear();
  for (const auto& cards : {gameView_->GetStockCards(), gameView_->GetWasteCards()}) {
    for (View::CardView* card : cards) {
      if (wereAtRest) card->FinishQueuesIfNeeded();  // it comes back to where it lands
      additionalCmds.push_back(SlideCard(card->Object(), showIn));
    }
  }
  MenuUIHandler::HandleItems(popup, showIn, std::move(additionalCmds));
}

CommandDelegate GameUIHandler::SlideCard(Handle<SceneObject> card, bool showIn) {
  return Commands::Defer([=, this]() -> CommandDelegate {
    if (!card) return Commands::None();
    auto known = std::ranges::find(positions_, card, &CardPlace::Card);
    if (known == positions_.end())
      known = positions_.insert(positions_.end(), {.Card = card, .Rest = card->LocalPosition()});
    return Commands::MoveTo(*card, known->Rest - (showIn ? glm::vec3(0) : cardsOffset_), slideSeconds,
                            SlideEase(showIn), true);
  });
}

}  // namespace Quorvel
