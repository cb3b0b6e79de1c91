#include "level/CardsForAd.h"

#include "framework/config/GameConfiguration.h"
#include "level/GameController.h"
#include "meta/ads/AdHandler.h"
#include "meta/ads/PopUpCardDrawAd.h"
#include "player/Grant.h"
#include "player/Lookups.h"
#include "presentation/popups/PopupManager.h"
#include "tutorial/FTUEManager.h"
#include "tutorial/GuidingFTUE.h"

namespace Quorvel {

void CardsForAd::BindCardDrawAd(bool fromFailedState) {
  AdHandler::BindRewardedAdToYieldLoading(
      nullptr, RewardedPlacement::CardDraw,
      WhileAlive(level_, [this](bool isLoaded) { isCardDrawAdAvailable_ = isLoaded; }),
      {.fromFailedState = fromFailedState});
}

void CardsForAd::OnOutOfMoves(FTUEBehaviour* newCardsLesson) {
  if (level_.IsEnding()) return;  // a won level may leave cards on the board
  const FTUEBehaviour* lesson = FTUEManager::Running();
  // New cards are explained now, or will be in a moment as a part of the one that runs.
  if (lesson &&
      (lesson == newCardsLesson || (dynamic_cast<const GuidingFTUE*>(lesson) &&
                                    FTUEManager::Instance().CanStartFTUE(newCardsLesson, false, true))))
    return;
  const auto ad = Lookups::Configuration()->CurrentConfig().level.cardDraw.ad;
  const int left = level_.Model()->Board().CardCount();
  if (!ad || ad->rewardedCards.value_or(0) < 1 || left < 1 || left > ad->maxCardsLeft.value_or(0)) return;
  if (!isCardDrawAdAvailable_) return BindCardDrawAd(true);
  level_.StartRoutine(Offer());
}

// The last card lands first. What it brings may go on, or the player helps himself meanwhile.
Routine CardsForAd::Offer() {
  co_yield Commands::WaitWhile([this] { return !level_.IsAtRest(); });
  Game* model = level_.Model();
  if (!model || level_.IsEnding() || level_.IsQuitting()) co_return;
  const bool isOutOfMoves = model->Stock().IsEmpty() && !model->Board().HasPlayableMatch();
  if (!isOutOfMoves) co_return;
  const auto offer = std::make_shared<PopUpCardDrawAdData>();
  offer->AdResultCallback = WhileAlive(level_, [this] { Draw(); });
  PopupManager::Instance().ShowPopup<PopUpCardDrawAd>(offer);
}

// The reward comes when the ad has been seen, which may be late.
void CardsForAd::Draw() {
  if (!draw_()) return;
  isCardDrawAdAvailable_ = false;
  BindCardDrawAd(true);
  Grant(Bundle{.immediateGoods = {ImmediateGoodTypes::CardDrawImmediate}}, "CardDrawAd", "CardDraw",
        GrantAction::AdsBonus);
}

}  // namespace Quorvel
