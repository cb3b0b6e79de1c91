/*
 * Plays the cards that clear others, either with arrows for a suit or with a wand that dissolves
 * its targets. ShowClearCards first awaits DestroyClearCard, which detaches the decoration from
 * its card, stores it under the card's id and destroys the card. ShootCards or DissolveCards then
 * fetches it from that map, so this order is required. Further records with the same id reuse the
 * decoration, until one in the state Disappear destroys it and erases the entry.
 * ShowReverseClearCards puts the removed cards back, and the special card too when the first
 * record is undone.
 */
#include "commands/CommandBehaviour.h"
#include "commands/TransformTweens.h"
#include "core/types/Sounds.h"
#include "engine/animation/Animator.h"
#include "engine/Engine.h"
#include "view/board/BoardView.h"
#include "view/children/ShardOnCardView.h"
#include "view/RecordGuard.h"

// Magic wands and suit clearers. Their cards leave with the first record; what they carry stays and goes on
// with the next ones, until it disappears.
namespace Quorvel::View {
namespace {

using State = ClearCardsCard::State;

// Until the wand has finished, also when its routine is dropped half way.
class FastTime {
 public:
  // Remembers the time scale it finds, so that the destructor returns to that one and not to a
  // fixed value.
  explicit FastTime(Engine& engine) : engine_(engine), before_(engine.TimeScale()) {
    engine_.SetTimeScale(1.6);
  }
  ~FastTime() { engine_.SetTimeScale(before_); }
  // A copy would set the old time scale a second time, at the end of its own life.
  FastTime(const FastTime&) = delete;

 private:
  Engine& engine_;
  double before_;
};

}  // namespace

// Decoration is SuitClearerView or ClearCardView, each with its own map. A second call for the
// same id does nothing while the stored view is alive; an entry whose view has gone is replaced.
template <class Decoration>
Routine BoardView::DestroyClearCard(Record<Result::ClearCards> result,
                                    std::map<int, Handle<Decoration>>& cardViews) {
  const int id = result->SpecialCard->Id;
  if (const auto known = cardViews.find(id); known != cardViews.end() && known->second) co_return;
  // The card is only looked up here. It leaves its location at the very end, after the reveal and
  // the opening animation have been played on it.
  const Handle<CardView> card = SpecialCardAt(result->Location, *result->SpecialCard);
  card->SetPlayable();
  co_yield Commands::Await(card->WaitForRevealWhenHidden());
  co_yield card->IsBoosterCard() ? card->FadeBoosterDarkAway() : DrawBreath(*card);
  Decoration* decoration = card->template GetChildView<Decoration>();
  // Thrown before the map or the card's location is changed.
  if (!decoration) throw MissingView("the card has nothing to clear others with");
  cardViews[id] = decoration;
  // As a child of the card it would be destroyed along with it in the next step.
  decoration->Object().SetParent(nullptr);
  co_yield Commands::Do(
      [this, result] { TakeOut(result->Location, *result->SpecialCard).Object().Destroy(); });
}

Routine BoardView::ShowClearCards(Record<Result::ClearCards> result) {
  glm::vec3 originPosition(0);
  // The position has to be read now, because DestroyClearCard destroys the card before ShootCards
  // uses it. For other states it stays zero and is not used.
  if (result->CurrentState == State::Show) {
    const Handle<CardView> card = SpecialCardAt(result->Location, *result->SpecialCard);
    if (result->Location == SpecialLocation::Waste) {  // it is still being drawn
      co_yield Commands::WaitWhile([card] { return card && (card->ShowsBack() || card->IsUpdating()); });
    }
    // The card can vanish during the wait above; then the origin stays zero.
    if (card) originPosition = card->Object().Position();
  }
  if (result->Type == ClearCardsType::SuitClearer) {
    co_yield Commands::Await(DestroyClearCard(result, suitClearerViews_));
    co_yield Commands::Await(ShootCards(result, originPosition));
  } else {
    co_yield Commands::Await(DestroyClearCard(result, clearCardViews_));
    co_yield Commands::Await(DissolveCards(result));
  }
}

// --- suit clearers

Routine BoardView::ShootCards(Record<Result::ClearCards> result, glm::vec3 originPosition) {
  const int id = result->SpecialCard->Id;
  // Throws if there is no entry, so DestroyClearCard must have run for this id.
  const Handle<SuitClearerView> clearer = suitClearerViews_.at(id);
  const Suit suit = result->SuitFilter.value_or(Suit::Club);
  const auto& removed = result->RemovedCardsWithRewards;
  if (result->CurrentState == State::Show) {
    // Shared, because the lambda captures by value and runs later: a plain handle would be filled
    // in the lambda's own copy and still be empty below.
    const auto shown = std::make_shared<Handle<SceneObject>>();
    co_yield Commands::Parallel(Commands::Await(clearer->CardDisappear(20.f / 60)), Commands::Do([=] {
                                  if (clearer) *shown = clearer->ShowCard(originPosition, suit);
                                }),
                                Commands::WaitForSeconds(80.0 / 60));
    if (*shown) (*shown)->Destroy();
  }
  if (!removed.empty()) {
    // Filled by the shots and read by the falls, with the card id as key. Both lists are built
    // here first and run one after the other.
    const auto arrows = std::make_shared<std::map<int, Handle<SceneObject>>>();
    CommandList shots, falls;
    for (const Result::RemovedCard& target : removed) {
      const int cardId = target.card->Id;
      // Compares addresses, not contents, so exactly one element counts as the last.
      const bool isLast = &target == &removed.back();
      shots.push_back(Commands::Sequence(Commands::WaitForSeconds(5.0 / 60), Commands::Do([=, this] {
                                           if (clearer)
                                             (*arrows)[cardId] =
                                                 clearer->ShootCard(CardAt(cardId).Object(), suit);
                                         }),
                                         Commands::WaitForSeconds(5.0 / 60),
                                         Commands::PlayRandomAudio(isLast ? SoundEffectType::ArrowHitsLastCard
                                                                          : SoundEffectType::ArrowHitsCard)));
      falls.push_back(Commands::Sequence(Commands::WaitForSeconds(5.0 / 60), Commands::Do([=, this] {
                                           // A card without an arrow gets an empty handle here.
                                           // The return below leaves just this lambda, so the card
                                           // is still knocked off and its rewards are counted.
                                           const Handle<SceneObject> arrow = (*arrows)[cardId];
                                           if (!arrow) return;
                                           if (auto* animator = arrow->Get<Animator>()) {
                                             animator->SetTrigger(SuitClearerView::Hide);
                                           }
                                           // From here on the arrow moves with the card that it
                                           // has hit.
                                           arrow->SetParent(&CardAt(cardId).Object());
                                           arrow->SetRotation(glm::identity<glm::quat>());
                                         }),
                                         KnockOff(target, false), CountRewards(target)));
    }
    // The shots come one by one, each with two waits of 5/60 s: six cards take at least one
    // second. No card falls before the last arrow has been shot.
    co_yield Commands::Sequence(std::move(shots));
    co_yield Commands::WaitForSeconds(0.5);
    co_yield Commands::Sequence(std::move(falls));
  }
  // In the other states the clearer stays in the map for the next record with this id.
  if (result->CurrentState != State::Disappear) co_return;
  co_yield Commands::WaitForSeconds(44.0 / 60);
  if (clearer) clearer->Object().Destroy();
  suitClearerViews_.erase(id);
}

// --- wands

Routine BoardView::DissolveCards(Record<Result::ClearCards> result) {
  // Empty unless the animation is to be skipped. It lives as long as this routine, so each way
  // out, also the early co_return below, brings back the old time scale.
  std::optional<FastTime> speed;
  if (SkipStreakRewardsAnimation) speed.emplace(GetEngine());
  const int id = result->SpecialCard->Id;
  const Handle<ClearCardView> wand = clearCardViews_.at(id);
  const auto& removed = result->RemovedCardsWithRewards;
  std::size_t next = 0;
  if (result->CurrentState == State::Show) {
    // Without removed cards there is no front() to dissolve, and the wand shows itself for 31/60 s
    // instead of 79/60 s.
    const bool isShort = removed.empty();
    const auto show = Commands::Call(wand, &ClearCardView::ShowWand, isShort);
    co_yield Commands::Parallel(
        show, Commands::Await(wand->CardDisappear(20.f / 60)),
        isShort ? Commands::None() : DissolveCard(wand, removed.front(), 34.0 / 60, 20.f / 60, 0),
        Commands::WaitForSeconds(isShort ? 31.0 / 60 : 79.0 / 60));
    // The first card has been dissolved along with the show. With an empty list the loop below
    // does not run, as 1 is not less than 0.
    next = 1;
  }
  // In a record that does not show the wand, this starts with card 0. KillNextCard is thus called
  // for the cards that the show has not covered.
  for (; next < removed.size(); ++next) {
    co_yield Commands::Parallel(Commands::Call(wand, &ClearCardView::KillNextCard),
                                DissolveCard(wand, removed[next], 13.0 / 60, 0.5f, static_cast<int>(next)),
                                Commands::WaitForSeconds(58.0 / 60));
  }
  if (result->CurrentState != State::Disappear) co_return;
  if (wand) wand->HideWand();
  co_yield Commands::WaitForSeconds(44.0 / 60);
  if (wand) wand->Object().Destroy();
  clearCardViews_.erase(id);
}

// Builds the steps for one target: the wand flies there in 0.4 s, its effect starts, then the card
// leaves the board and dissolves while its gold, shard and rewards are handled. The wand and the
// card have to exist when this is called; the later steps check them again.
CommandDelegate BoardView::DissolveCard(Handle<ClearCardView> wand, const Result::RemovedCard& removed,
                                        double restOfTransitionTime, float dissolveTime, int index) {
  CardView& target = CardAt(removed.card->Id);
  const Handle<CardView> card = target;
  // Places of gold and shard are noted before anything moves, since their transitions start when
  // the card is already dissolving.
  const glm::vec3 goldPosition = target.GoldOnCard()->Position();
  const glm::quat goldRotation = target.GoldOnCard()->Rotation();
  const glm::vec3 shardPosition = target.GetShardOnCardView()->Position();
  const glm::quat shardRotation = target.GetShardOnCardView()->Rotation();
  // Carries the effect from the step that starts it to the one that dissolves the card.
  const auto effect = std::make_shared<Handle<SceneObject>>();
  return Commands::Sequence(
      Commands::PlayAudio(SoundEffectType::WandCardMove, {.Index = index}),
      Commands::MoveTo(wand->Object(), target.Object().Position(), 24.0 / 60, Ease::InOutSin()),
      Commands::Parallel(Commands::Do([=] {
                           if (wand && card) *effect = wand->DissolveCard(card->Object());
                         }),
                         Commands::WaitForSeconds(restOfTransitionTime)),
      Commands::Parallel(Commands::Do([=, this, id = removed.card->Id] {
                           if (!HasCard(id)) return;
                           // Off the board at once, so that CardAt and HasCard no longer count on
                           // it, but the object lives on until the dissolving calls back.
                           const Handle<SceneObject> gone = RemoveCard(id)->Object();
                           card->DissolveByMagicWand(
                               *effect,
                               [gone] {
                                 if (gone) gone->Destroy();
                               },
                               dissolveTime);
                         }),
                         Commands::PlayAudio(SoundEffectType::WandCardHit, {.Index = index}),
                         Commands::Sequence(Commands::WaitForSeconds(10.0 / 60), Commands::Do([=, this] {
                                              // This comes 10/60 s after the dissolving has begun,
                                              // which is less than either dissolve time used
                                              // above, 20/60 and 0.5 s.
                                              if (!card) return;
                                              card->ShowGoldTransition(chestNew_, goldPosition, goldRotation);
                                              card->ShowShardTransition(shardBar_, shardPosition,
                                                                        shardRotation);
                                            }),
                                            CountRewards(removed))));
}

Routine BoardView::ShowReverseClearCards(Record<Result::ReverseClearCards> result) {
  co_yield Commands::Do([this, result] {
    for (const Card* card : result->RestoredCards) PutBack(*card, result->CurrentState == State::Show);
  });
  // Undoing a later record restores the removed cards alone. The special card had left with the
  // first one, so it comes back with that one.
  if (result->CurrentState != State::Show) co_return;
  // What the card carried would otherwise hang over the board, next to the new card's own.
  const auto discard = [id = result->SpecialCard->Id](auto& views) {
    if (const auto found = views.find(id); found != views.end()) {
      if (found->second) found->second->Object().Destroy();
      views.erase(found);
    }
  };
  discard(clearCardViews_);
  discard(suitClearerViews_);
  co_yield View::ShowReverseSpecial(result, this, waste_);
}

}  // namespace Quorvel::View
