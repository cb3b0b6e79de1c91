#include "app/level/LevelParts.h"
#include "commands/CommandBehaviour.h"
#include "commands/TransformTweens.h"
#include "model/Cast.h"
#include "view/BoardLayout.h"
#include "view/children/MagicDieCardView.h"
#include "view/children/StockModifierCardView.h"
#include "view/EffectsRoot.h"
#include "view/helpers/AnimProxy.h"

// Special cards that bring cards into the stock or take some out, and how they are taken back.
namespace Quorvel {

using View::CardView;
using Die = View::MagicDieCardView;

namespace {

void Lift(const std::vector<Handle<CardView>>& cards, bool isLifted) {
  for (const Handle<CardView>& card : cards) {
    if (card) isLifted ? card->BringUpFront() : card->BringDownToDefault();
  }
}

// What flies out of a special card becomes the cards that were made for it.
View::NextCard TurnInto(std::vector<Handle<CardView>> made) {
  return [made = std::move(made)](int index, Handle<Animator> flying) {
    const auto i = static_cast<std::size_t>(index);
    return i < made.size() && made[i] ? made[i]->ShowCardAddedFromStockModifier(flying)
                                      : Commands::EmptyCoroutine();
  };
}

}  // namespace

Routine LevelStock::ShowSpecial(Record<Result::Special> result) {
  if (auto modifier = Cast<const Result::StockModifier>(result)) {
    return undo_->BlockForLongSingleQueuedProcess(ShowStockModifier(modifier));
  }
  if (auto die = Cast<const Result::MagicDie>(result)) {
    return undo_->BlockForLongSingleQueuedProcess(ShowMagicDie(die));
  }
  return Commands::EmptyCoroutine();
}

Routine LevelStock::ShowStockModifier(Record<Result::StockModifier> result) {
  View::CardContainerCore& place = View::PlaceOf(result->Location, *board_, *waste_);
  const Handle<CardView> card = place.GetCard(result->SpecialCard->Id);
  if (!card) co_return;
  card->SetPlayable();
  co_yield Commands::Await(card->WaitForRevealWhenHidden());
  co_yield Commands::Await(card->WaitForShowing());
  if (!card->IsBoosterCard()) co_yield Commands::WaitForSeconds(0.75);
  if (card->IsBoosterCard()) co_yield card->FadeBoosterDarkAway();
  if (!result->AddedCards.empty()) {
    const Handle<View::StockModifierCardView> face = card->GetChildView<View::StockModifierCardView>();
    const Cards made = Insert(result->AddedCards);
    CloseUpSmoothly(made);
    const Cards all = All();
    Lift(all, true);
    const float length = made.size() == 1 ? 1.f / 60 : 0.833f;
    const Ref<float> alpha([] { return 1.f; },
                           [face](const float& value) {
                             if (face) face->SetAlpha(value);
                           });
    co_yield Commands::Await(card->WithBringingUpFront(
        Commands::Parallel(card->AlphaTo(0, length / 3, true),
                           Commands::ChangeTo(alpha, 0, length / 3, Ease::InOutSin()),
                           Commands::WaitForSeconds(length),
                           face ? Commands::Await(face->ShowNewCards(TurnInto(made))) : Commands::None()),
        true, {}));
    place.DiscardCard(result->SpecialCard->Id);
    Lift(all, false);
  }
  for (const Card* removed : result->RemovedCards) DiscardCard(removed->Id);
  CloseUpSmoothly({});
}

Routine LevelStock::ShowRoll(Record<Result::MagicDie> result, Handle<Die> die) {
  if (result->RollResult == MagicDieRollResult::Gold) {
    co_yield Commands::WaitForSeconds(Die::TimeToShowGoldInChest);
    if (result->CardReward) result->CardReward->isShown = true;
    co_return;
  }
  if (result->RollResult == MagicDieRollResult::Minus1) {
    co_yield Commands::ForEachParallel(result->RemovedCards, [&](const Card* removed) {
      return Commands::Coroutine([this, die, id = removed->Id] { return ShowTakenByDie(id, die); });
    });
    co_return;
  }
  const Cards made = Insert(result->AddedCards);
  CloseUpSmoothly(made);
  const Cards all = All();
  Lift(all, true);
  const Handle<SceneObject> news = die->NewCardsGO();
  if (news) {
    View::DetachEffect(*news);
    news->SetPosition({0, 2.5f, 0});
  }
  co_yield Commands::WaitForSeconds(Die::TimeToCreatePlusCards);
  if (die) co_yield Commands::Await(die->ShowNewCards(TurnInto(made)));
  if (news) news->Destroy();
  Lift(all, false);
}

// A part of the die flies to the card and carries it off.
Routine LevelStock::ShowTakenByDie(int cardId, Handle<Die> die) {
  const Handle<CardView> card = HasCard(cardId) ? GetCard(cardId) : nullptr;
  if (!card) co_return;
  if (die) die->MoveMinusAnimatorToCard(*card);
  co_yield Commands::WaitForSeconds(1.0 / 60);
  if (card && die && die->MinusAnimProxy()) {
    card->BringUpFront();
    card->Object().SetParent(&die->MinusAnimProxy()->Object());
    card->Object().SetLocalPosition(glm::vec3(0));
  }
  co_yield Commands::WaitForSeconds(217.0 / 60);
  if (HasCard(cardId)) RemoveCard(cardId);
  CloseUpSmoothly({});
  co_yield Commands::WaitForSeconds(28.0 / 60);
  if (card) card->Object().Destroy();
  if (die && die->MinusCardAnimator()) die->MinusCardAnimator()->Object().Destroy();
}

Routine LevelStock::ShowMagicDie(Record<Result::MagicDie> result) {
  View::CardContainerCore& place = View::PlaceOf(result->Location, *board_, *waste_);
  const Handle<CardView> card = place.GetCard(result->SpecialCard->Id);
  const Handle<Die> die = card ? card->GetChildView<Die>() : nullptr;
  if (!die) co_return;
  co_yield Commands::Await(card->WaitForRevealWhenHidden());
  co_yield Commands::WaitForSeconds(0.8);
  const Handle<SceneObject> cube = die->MagicDieGO();
  co_yield Commands::Parallel(
      Commands::Sequence(Commands::Do([=] { die->ShowCard(result->RollResult); }),
                         card->AlphaTo(0, 1.f / 60, false)),
      Commands::Sequence(Commands::WaitForSeconds(Die::GetTotalAnimationTime(result->RollResult)),
                         Commands::Destroy(cube)),
      cube ? Commands::MoveTo(cube, {0, 0, -40}, Die::TimeToMove) : Commands::None(),
      Commands::Coroutine([=, this] { return ShowRoll(result, die); }));
  place.DiscardCard(result->SpecialCard->Id);
}

Routine LevelStock::ShowReverseSpecial(Record<Result::ReverseSpecial> result) {
  co_yield View::ShowReverseSpecial(result, board_, waste_);
  std::vector<PositionedCard> added;
  std::vector<Card*> removed;
  if (const auto modifier = Cast<const Result::ReverseStockModifier>(result)) {
    added = modifier->AddedCards;
    removed = modifier->RemovedCards;
  } else if (const auto die = Cast<const Result::ReverseMagicDie>(result)) {
    added = die->AddedCards;
    removed = die->RemovedCards;
  }
  for (const Card* card : removed) DiscardCard(card->Id);
  const Cards made = Insert(added);
  CloseUp();
  co_yield Throw(made, 0);
}

}  // namespace Quorvel
