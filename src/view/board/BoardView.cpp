#include "view/board/BoardView.h"

#include "core/Assert.h"
#include "engine/Engine.h"
#include "view/effects/WinStreakBoosters.h"
#include "view/RecordGuard.h"

namespace Quorvel::View {

COMPONENT(BoardView, BoardLayout,
          FIELDS((coinEffect_, MayBeUnbound), (mainCamera_, MayBeUnbound), (rewardsArea_, MayBeUnbound),
                 (magicBurst_, MayBeUnbound)))

namespace {

// What plays alone while undo waits.
bool IsLong(const Result::BoardResult& result) {
  switch (result.Kind) {
    case ResultKind::UpdateConstraint:
    case ResultKind::Defreeze:
    case ResultKind::ShowConnectionChain:
    case ResultKind::PlayConnectionChain:
    case ResultKind::UpdateFlameCards:
    case ResultKind::MoveCard:
      return true;
    case ResultKind::ChangeValue:
      return !static_cast<const Result::ChangeValue&>(result).ShouldRunParallel;
    case ResultKind::ShowWildBoosterToStock:
      return !BoardLayout::SkipStreakRewardsAnimation;
    default:
      return false;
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
  leftClosed_.clear();
  dealsBegun_ = dealsEnded_ = 0;
  EndBoosterShow();
  // Left while boosters came, and the next level may have none.
  if (rewardsArea_ && rewardsArea_->AnimatorGO()) rewardsArea_->AnimatorGO()->SetActive(false);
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
  Routine routine = PlayRecord<
      0, &BoardView::ShowInitBoard, &BoardView::ShowInitShowCards, &BoardView::ShowMissMatch,
      &BoardView::ShowCardNotPlayable, &BoardView::ShowReassignBoardCard, &BoardView::ShowShowCard,
      &BoardView::ShowReverseShowCard, &BoardView::ShowReverseMatchCard, &BoardView::ShowUpdateConstraint,
      &BoardView::ShowReverseUpdateConstraint, &BoardView::ShowChangeValue,
      &BoardView::ShowReverseChangeValue, &BoardView::ShowUpdateLockAndKey,
      &BoardView::ShowReverseUpdateLockAndKey, &BoardView::ShowUpdateConstraintCard,
      &BoardView::ShowReverseUpdateConstraintCard, &BoardView::ShowDefreeze, &BoardView::ShowReverseDefreeze,
      &BoardView::RevealPlayables, &BoardView::ShowClouds, &BoardView::ShowBooster,
      &BoardView::ShowWildBoosterToStock, &BoardView::HideClouds, &BoardView::ShowConnectedChain,
      &BoardView::PlayConnectedChain, &BoardView::ReverseConnectedChain, &BoardView::ShowCardFromDeck,
      &BoardView::ReverseShowCardFromDeck, &BoardView::CardDeckComplete, &BoardView::ReverseCardDeckComplete,
      &BoardView::UpdateFlamesOnCards, &BoardView::ReverseUpdateFlamesOnCards, &BoardView::ShowMoveCard,
      &BoardView::ReverseShowMoveCard, &BoardView::ShowPlainMatch>(*this, result);
  if (!result) return routine;
  const bool isDeal = result->Kind == ResultKind::InitBoard || result->Kind == ResultKind::InitShowCards;
  return AfterDeals(
      IsLong(*result) ? undo_->BlockForLongSingleQueuedProcess(std::move(routine)) : std::move(routine),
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

}  // namespace Quorvel::View
