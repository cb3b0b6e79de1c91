#include "view/board/BoardView.h"

#include "core/Assert.h"
#include "engine/Engine.h"
#include "view/RecordGuard.h"

namespace Quorvel::View {
namespace {

using BoardRecord = BoardView::Record<Result::BoardResult>;

// Which handler plays a kind of record, and whether it does so alone while undo waits.
struct Handler {
  Routine (*Play)(BoardView& board, const BoardRecord& result) = nullptr;
  bool IsLong = false;
};

template <class T, Routine (BoardView::*handler)(BoardView::Record<T>)>
Routine Play(BoardView& board, const BoardRecord& result) {
  return (board.*handler)(std::static_pointer_cast<const T>(result));
}

Handler HandlerOf(const Result::BoardResult& result) {
  switch (result.Kind) {
#define PLAYS(kind, handler, isLong) \
  case ResultKind::kind:             \
    return {Play<Result::kind, &BoardView::handler>, isLong};
    PLAYS(InitBoard, ShowInitBoard, false)
    PLAYS(InitShowCards, ShowInitShowCards, false)
    PLAYS(MissMatch, ShowMissMatch, false)
    PLAYS(CardNotPlayable, ShowCardNotPlayable, false)
    PLAYS(ReassignCard, ShowReassignBoardCard, false)
    PLAYS(ShowCard, ShowShowCard, false)
    PLAYS(ReverseShowCard, ShowReverseShowCard, false)
    PLAYS(ReverseMatchCard, ShowReverseMatchCard, false)
    PLAYS(UpdateConstraint, ShowUpdateConstraint, true)
    PLAYS(ReverseUpdateConstraint, ShowReverseUpdateConstraint, false)
    PLAYS(ChangeValue, ShowChangeValue, !static_cast<const Result::ChangeValue&>(result).ShouldRunParallel)
    PLAYS(ReverseChangeValue, ShowReverseChangeValue, false)
    PLAYS(UpdateLockAndKey, ShowUpdateLockAndKey, false)
    PLAYS(ReverseUpdateLockAndKey, ShowReverseUpdateLockAndKey, false)
    PLAYS(UpdateConstraintCard, ShowUpdateConstraintCard, false)
    PLAYS(ReverseUpdateConstraintCard, ShowReverseUpdateConstraintCard, false)
    PLAYS(Defreeze, ShowDefreeze, true)
    PLAYS(ReverseDefreeze, ShowReverseDefreeze, false)
    PLAYS(RevealPlayables, RevealPlayables, false)
    PLAYS(ShowClouds, ShowClouds, false)
    PLAYS(ShowBooster, ShowBooster, false)
    PLAYS(ShowWildBoosterToStock, ShowWildBoosterToStock, !BoardLayout::SkipStreakRewardsAnimation)
    PLAYS(HideClouds, HideClouds, false)
    PLAYS(ShowConnectionChain, ShowConnectedChain, true)
    PLAYS(PlayConnectionChain, PlayConnectedChain, true)
    PLAYS(ReverseConnectionChain, ReverseConnectedChain, false)
    PLAYS(ShowCardFromDeck, ShowCardFromDeck, false)
    PLAYS(ReverseShowCardFromDeck, ReverseShowCardFromDeck, false)
    PLAYS(CardDeckComplete, CardDeckComplete, false)
    PLAYS(ReverseCardDeckComplete, ReverseCardDeckComplete, false)
    PLAYS(UpdateFlameCards, UpdateFlamesOnCards, true)
    PLAYS(ReverseUpdateFlameCards, ReverseUpdateFlamesOnCards, false)
    PLAYS(MoveCard, ShowMoveCard, true)
    PLAYS(ReverseMoveCard, ReverseShowMoveCard, false)
#undef PLAYS
    case ResultKind::MatchCard:
      return {[](BoardView& board, const BoardRecord& match) {
        return board.ShowMatchCard(std::static_pointer_cast<const Result::MatchCard>(match));
      }};
    default:
      return {};
  }
}

}  // namespace

void BoardView::OnWake() {
  BoardLayout::OnWake();
  if (!mainCamera_) mainCamera_ = Camera::Main(GetEngine());
}

void BoardView::Init(Handle<UndoView> undo, Handle<StockView> stock, Handle<WasteView> waste,
                     Handle<BaseComboView> comboNew, Handle<ChestViewNew> chestNew,
                     Handle<ShardBarView> shardBar) {
  Assert::IsNotNull(undo, "undo");
  Assert::IsNotNull(stock, "stock");
  Assert::IsNotNull(waste, "waste");
  Assert::IsNotNull(comboNew, "comboNew");
  Assert::IsNotNull(chestNew, "chestNew");
  Assert::IsNotNull(shardBar, "shardBar");
  undo_ = undo;
  stock_ = stock;
  waste_ = waste;
  comboNew_ = comboNew;
  chestNew_ = chestNew;
  shardBar_ = shardBar;
}

void BoardView::Reset() {
  BoardLayout::Reset();
  const auto destroyAll = [](auto& views) {
    for (const auto& [id, view] : views) {
      if (view) view->Object().Destroy();
    }
    views.clear();
  };
  destroyAll(cloudViews_);
  destroyAll(connections_);
  // Decorations that outlived their card belong to nobody else once the level is gone.
  destroyAll(clearCardViews_);
  destroyAll(suitClearerViews_);
  for (const Handle<SceneObject>& object : std::exchange(loose_, {})) {
    if (object) object->Destroy();
  }
  leftClosed_.clear();
  dealsBegun_ = dealsEnded_ = 0;
}

CardView* BoardView::RemoveCard(int cardId) {
  CardView* card = BoardLayout::RemoveCard(cardId);
  if (card && !card->LiesOpen()) {
    leftClosed_.insert(cardId);
  } else {
    leftClosed_.erase(cardId);
  }
  return card;
}

Routine BoardView::Show(Record<Result::BoardResult> result) {
  const Handler handler = result ? HandlerOf(*result) : Handler();
  if (!handler.Play) return SkipRecord(result.get(), *this);
  Routine routine = GuardRecord(handler.Play(*this, result), result->Kind);
  const bool isDeal = result->Kind == ResultKind::InitBoard || result->Kind == ResultKind::InitShowCards;
  return AfterDeals(
      handler.IsLong ? undo_->BlockForLongSingleQueuedProcess(std::move(routine)) : std::move(routine),
      isDeal);
}

Routine BoardView::AfterDeals(Routine routine, bool isDeal) {
  const int before = dealsBegun_;
  if (isDeal) ++dealsBegun_;
  co_yield Commands::WaitWhile([this, before] { return dealsEnded_ < before; });
  co_yield std::move(routine);
  if (isDeal) ++dealsEnded_;
}

CommandDelegate BoardView::WaitForCard(int cardId) {
  return Commands::Sequence(undo_->WaitForProcessing(), Commands::WaitWhile([this, cardId] {
                              return HasCard(cardId) && CardAt(cardId).IsUpdating();
                            }));
}

CardView& BoardView::CardAt(int cardId) const {
  const auto found = cards_.find(cardId);
  if (found == cards_.end() || !found->second)
    throw MissingView(fmt::format("the board has no card {}", cardId));
  return *found->second;
}

COMPONENT(BoardView, BoardLayout,
          FIELDS((coinEffect_, MayBeUnbound), (mainCamera_, MayBeUnbound), (rewardsArea_, MayBeUnbound),
                 (magicBurst_, MayBeUnbound)))

}  // namespace Quorvel::View
