#include "commands/ColorTweens.h"
#include "commands/CommandBehaviour.h"
#include "commands/ObjectRefs.h"
#include "commands/TransformTweens.h"
#include "core/Assert.h"
#include "core/types/Sounds.h"
#include "model/Cast.h"
#include "view/board/BoardView.h"
#include "view/children/BombCardView.h"
#include "view/children/CoupleCards.h"
#include "view/RecordGuard.h"

// Which routine plays a special card; bombs and couples.
namespace Quorvel::View {

Routine BoardView::ShowSpecial(Record<Result::Special> result) {
  // The stock plays dice and its own changes, the chest gold.
  Routine routine = PlayRecord<3, &BoardView::ShowBomb, &BoardView::ShowClearCards,
                               &BoardView::ShowDefreezeGroup, &BoardView::ShowWind, &BoardView::ShowSeeds,
                               &BoardView::ShowFlowerVase, &BoardView::ShowCoupleCard>(*this, result);
  if (!result) return routine;
  const bool isShort = result->Kind == ResultKind::DefreezeGroup;
  return AfterDeals(isShort ? AfterCard(result->SpecialCard->Id, std::move(routine))
                            : undo_->BlockForLongSingleQueuedProcess(std::move(routine)));
}

Routine BoardView::AfterCard(int cardId, Routine routine) {
  co_yield WaitForCard(cardId);
  co_yield std::move(routine);
}

Routine BoardView::ShowReverseSpecial(Record<Result::ReverseSpecial> result) {
  return PlayRecord<3, &BoardView::ShowReverseBomb, &BoardView::ShowReverseClearCards,
                    &BoardView::ShowReverseDefreezeGroup, &BoardView::ShowReverseWind,
                    &BoardView::ShowReverseSeeds, &BoardView::ShowReverseVase, &BoardView::ReverseCoupleCard>(
      *this, result);
}

CardView& BoardView::SpecialCardAt(SpecialLocation location, const Card& card) {
  CardContainerCore& place = PlaceOf(location, *this, *waste_);
  CardView* view = place.HasCard(card.Id) ? place.GetCard(card.Id) : nullptr;
  if (!view) throw MissingView(fmt::format("special card {} is not shown", card.Id));
  return *view;
}

CardView& BoardView::TakeOut(SpecialLocation location, const Card& card) {
  CardView& view = SpecialCardAt(location, card);
  PlaceOf(location, *this, *waste_).RemoveCard(card.Id);
  LetLoose(view.Object());
  return view;
}

CommandDelegate BoardView::DrawBreath(CardView& card) {
  return Commands::Sequence(Commands::WaitForSeconds(0.5),
                            Commands::ScaleTo(card.Object(), 1.09f, 0.14, Ease::OutSin()),
                            Commands::ScaleTo(card.Object(), 1, 0.16, Ease::InOutSin()));
}

CommandDelegate BoardView::Announce(CardView& card) {
  card.SetPlayable();
  return Commands::Sequence(Commands::Await(card.WaitForRevealWhenHidden()), DrawBreath(card));
}

std::shared_ptr<const Result::MatchCard> BoardView::MatchOf(const Result::RemovedCard& removed) {
  auto match = std::make_shared<Result::MatchCard>();
  match->CardId = removed.card->Id;
  match->ComboValue = 1;
  match->AddGold = removed.reward;
  match->AddShard = removed.shardReward;
  return match;
}

CommandDelegate BoardView::KnockOff(const Result::RemovedCard& removed, bool silent) {
  return Commands::Coroutine([this, match = MatchOf(removed), silent] {
    return ShowCardFall(match, [this, id = match->CardId] { DiscardCard(id); }, silent);
  });
}

CommandDelegate BoardView::CountRewards(const Result::RemovedCard& removed) {
  return Commands::Sequence(
      removed.reward ? Commands::Coroutine([this, gold = removed.reward] { return chestNew_->Show(gold); })
                     : Commands::None(),
      removed.shardReward
          ? Commands::Coroutine([this, shards = removed.shardReward] { return shardBar_->Show(shards); })
          : Commands::None());
}

Routine BoardView::ShowBomb(Record<Result::Bomb> result) {
  const Handle<CardView> card = SpecialCardAt(result->Location, *result->SpecialCard);
  const Handle<BombCardView> bomb = card->GetChildView<BombCardView>();
  if (!bomb) throw MissingView("the card has no bomb");
  co_yield Commands::Await(card->WaitForRevealWhenHidden());
  co_yield DrawBreath(*card);
  const auto burning = std::make_shared<Handle<SceneObject>>();
  const double lit = GetEngine().Time();
  co_yield Commands::Parallel(
      Commands::Sequence(Commands::Do([bomb, burning] {
                           if (bomb) *burning = bomb->ShowCard();
                         }),
                         card->AlphaTo(0, 19.f / 60, false)),
      Commands::Sequence(
          Commands::WaitForSeconds(115.0 / 60),
          Commands::Parallel(Commands::ShakeCam(mainCamera_),
                             Commands::ForEachSequence(
                                 result->RemovedCardsWithRewards, [this](const Result::RemovedCard& removed) {
                                   return Commands::Sequence(KnockOff(removed, true), CountRewards(removed),
                                                             Commands::WaitForSeconds(1.0 / 60));
                                 }))));
  if (*burning && GetEngine().Time() - lit < 115.0 / 60)
    (*burning)->Destroy();  // skipped: it would burst later
  TakeOut(result->Location, *result->SpecialCard).Object().Destroy();
}

Routine BoardView::ShowReverseBomb(Record<Result::ReverseBomb> result) {
  co_yield Commands::Do([this, result] {
    for (const Card* card : result->RestoredCards) PutBack(*card, true);
  });
  co_yield View::ShowReverseSpecial(result, this, waste_);
}

Routine BoardView::ShowCoupleCard(Record<Result::CoupleCard> result) {
  const Handle<CardView> bear = CardAt(result->SpecialCard->Id), honey = CardAt(result->HoneyCard->Id);
  const Handle<BearCardView> jumper = bear->GetChildView<BearCardView>();
  const Handle<HoneyCardView> goal = honey->GetChildView<HoneyCardView>();
  if (!jumper || !goal) throw MissingView("a couple lacks its figures");
  co_yield Commands::WaitForSeconds(0.5);
  co_yield Commands::PlayAudio(SoundEffectType::DealBoardCards, {.Time = 1.93f});
  co_yield Commands::Parallel(Commands::PlayAudio(SoundEffectType::CoupleCardMatch),
                              jumper->ShowCardMoveToCenter(*bear, honey->Object()),
                              goal->ShowCardMoveToCenter(*honey, bear->Object()));
  co_yield Commands::WaitForSeconds(0.4);
  co_yield Commands::Parallel(Commands::PlayAudio(SoundEffectType::CoupleCardFlyOff),
                              jumper->ShowCardRemovedFromBoard(*bear),
                              goal->ShowCardRemovedFromBoard(*honey));
  bear->Object().SetActive(false);
  honey->Object().SetActive(false);
}

Routine BoardView::ReverseCoupleCard(Record<Result::ReverseCoupleCard> result) {
  const Handle<CardView> bear = CardAt(result->SpecialCard->Id), honey = CardAt(result->HoneyCard->Id);
  bear->Object().SetActive(true);
  honey->Object().SetActive(true);
  const Handle<BearCardView> jumper = bear->GetChildView<BearCardView>();
  const Handle<HoneyCardView> goal = honey->GetChildView<HoneyCardView>();
  if (!jumper || !goal) throw MissingView("a couple lacks its figures");
  co_yield Commands::WaitForSeconds(0.2);
  co_yield Commands::PlayAudio(SoundEffectType::DealBoardCards, {.Time = 1.93f});
  const bool isBearOut = bear->Object().ActiveSelf(), isHoneyOut = honey->Object().ActiveSelf();
  co_yield Commands::Parallel(jumper->ReverseShowCardRemovedFromBoard(*bear),
                              goal->ReverseShowCardRemovedFromBoard(*honey));
  bear->Object().SetActive(isBearOut);  // else its deck has taken it back
  honey->Object().SetActive(isHoneyOut);
  co_yield Commands::WaitForSeconds(0.3);
}

}  // namespace Quorvel::View
