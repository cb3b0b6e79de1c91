#include "commands/CommandBehaviour.h"
#include "core/Assert.h"
#include "core/types/Sounds.h"
#include "view/AssetProvider.h"
#include "view/board/BoardView.h"
#include "view/children/DestroyerCardView.h"
#include "view/children/VaseCardView.h"
#include "view/children/WildCardBoardView.h"
#include "view/children/WildcardView.h"
#include "view/RecordGuard.h"

// Dealing, showing and playing cards.
namespace Quorvel::View {
namespace {

using Cards = std::vector<Handle<CardView>>;

// From the top row to the lowest one, each from left to right.
void SortForDealing(Cards& cards) {
  std::ranges::stable_sort(cards, [](const Handle<CardView>& a, const Handle<CardView>& b) {
    const glm::vec3 first = a->Object().LocalPosition(), second = b->Object().LocalPosition();
    return first.y != second.y ? first.y > second.y : first.x < second.x;
  });
}

}  // namespace

Routine BoardView::ShowInitBoard(Record<Result::InitBoard> result) {
  Assert::IsTrue(!result->Cards.empty(), "result.Cards");
  co_yield Commands::WaitForSeconds(0.5);
  Cards views;
  for (const Card* card : result->Cards) {
    if (HasCard(card->Id)) continue;  // left over from the board before
    CardView* view = CreateCard(*card);
    if (!view) continue;
    views.emplace_back(view);
    // What boosters or seeds have put in already still comes flying.
    if (auto* vase = view->GetChildViewOrDefault<VaseCardView>()) vase->ReverseFill(0);
  }
  SortForDealing(views);
  const auto count = static_cast<float>(views.size());
  CommandList deal{Commands::PlayAudio(SoundEffectType::DealBoardCards,
                                       {.Time = 2 - static_cast<float>(BetweenCards) * count})};
  for (const Handle<CardView>& view : views) {
    deal.push_back(Commands::Call(view, &CardView::ShowCardAddedToBoard));
    deal.push_back(Commands::WaitForSeconds(BetweenCards));
  }
  co_yield Commands::Sequence(std::move(deal));
}

Routine BoardView::ShowInitShowCards(Record<Result::InitShowCards> result) {
  Assert::IsTrue(!result->Cards.empty(), "result.Cards");
  Cards views;
  for (const Card* card : result->Cards) views.emplace_back(CardAt(card->Id));
  SortForDealing(views);
  co_yield Commands::Sequence(
      Commands::WaitForSeconds(1), Commands::PlayAudio(SoundEffectType::InitialBoardCardsFlip),
      Commands::ForEachSequence(views, [](const Handle<CardView>& view) {
        return Commands::Sequence(Commands::Call(view, &CardView::ShowShowCard, false),
                                  Commands::WaitForSeconds(BetweenCards));
      }));
}

Routine BoardView::ShowMissMatch(Record<Result::MissMatch> result) {
  Cards views;
  for (const int id : result->MissedCardIds) views.emplace_back(CardAt(id));
  const bool isWild = std::ranges::all_of(
      views, [](const Handle<CardView>& view) { return view->HasChildView<WildcardView>(); });
  if (!isWild) PlayAudio(FireSoundEffectType::MissedPlayableCard, {.Index = -1});
  co_yield Commands::ForEachParallel(views, [this](const Handle<CardView>& view) {
    return Commands::Coroutine([view, blueprint = assetProvider_->UnplayableCardBlueprint()] {
      return view ? view->ShowMissMatch(blueprint) : Commands::EmptyCoroutine();
    });
  });
  undo_->ShowHint();
}

Routine BoardView::ShowCardNotPlayable(Record<Result::CardNotPlayable> result) {
  PlayAudio(SoundEffectType::NotPlayable);
  co_yield Commands::Await(
      CardAt(result->CardId).ShowCardNotPlayable(assetProvider_->UnplayableCardBlueprint()));
}

Routine BoardView::ShowReassignBoardCard(Record<Result::ReassignCard> result) {
  co_yield Commands::Do([this, result] {
    CardView* view =
        HasCard(result->Card->Id) ? GetCard(result->Card->Id) : waste_->GetCard(result->Card->Id);
    if (view) assetProvider_->SetCardData(*view, *result->Card, true);
  });
}

Routine BoardView::ShowShowCard(Record<Result::ShowCard> result) {
  co_yield Commands::WaitWhile([this] { return undo_->IsLockedForCriticalLongProcess(); });
  PlayAudio(SoundEffectType::FlipBoardCard);
  const auto turn = Commands::Do([this, result] {  // some act at once and are gone before they could turn
    if (HasCard(result->CardId)) CardAt(result->CardId).ShowShowCard(result->CanShowBack);
  });
  co_yield result->ShouldRunInSequence ? Commands::Delayed(1.2, turn) : turn;
}

Routine BoardView::ShowReverseShowCard(Record<Result::ReverseShowCard> result) {
  co_yield Commands::Await(CardAt(result->CardId).ShowReverseShowCard(result->CanShowFront));
}

void BoardView::ShowRewards(CardView& card) {
  if (comboNew_->OnFire() && assetProvider_->OnFireEffect()) {
    assetProvider_->OnFireEffect()->Instantiate(card.ContentAnchor().Get());
  }
  card.ShowGoldTransition(chestNew_);
  card.ShowShardTransition(shardBar_);
}

Routine BoardView::ShowMatchCard(Record<Result::MatchCard> result, std::optional<int> connectionIndex) {
  Assert::IsNotNull(result->AddGold, "result.AddGold");
  Assert::IsTrue(result->ComboValue > 0, "result.ComboValue > 0");
  PlayAudio(FireSoundEffectType::MatchedCard, {.Index = result->ComboValue - 1});
  co_yield Commands::WaitWhile([this, id = result->CardId] { return !HasCard(id); }, 60);
  const Handle<CardView> card = CardAt(result->CardId);
  const bool isWildcard = card->HasChildView<WildcardView>();
  co_yield Commands::Parallel(
      Commands::Coroutine([=, this] { return MatchCard(result, connectionIndex); }),
      result->AddShard ? Commands::Coroutine([=, this] { return shardBar_->Show(result->AddShard); })
                       : Commands::None(),
      Commands::Do([=, this, blueprint = assetProvider_->WildCardBoardBlueprint()] {
        if (!isWildcard || !card) return;
        PlayAudio(SoundEffectType::WildCardOnBoardEffect);
        // On its own, as the next card would wait for the sparks.
        Commands::RunOn(Commands::Await(WildCardBoardView::ShowAndDestroyMatchEffect(
                            blueprint, card->ContentAnchor(), result->Color)),
                        *this);
      }));
}

Routine BoardView::MatchCard(Record<Result::MatchCard> result, std::optional<int> connectionIndex) {
  CardView& card = CardAt(result->CardId);
  RemoveCard(result->CardId);
  ShowRewards(card);
  if (auto* amount = card.GetChildViewOrDefault<DestroyerCardView>()) amount->ShowEditorContent(false);
  waste_->AddCard(card);
  return card.ShowMatchCard(waste_, comboNew_, result->ComboIndex, result->ComboLength, result->Suit,
                            result->Color, connectionIndex);
}

Routine BoardView::ShowReverseMatchCard(Record<Result::ReverseMatchCard> result) {
  CardView* card = waste_->RemoveCard(result->CardId);
  if (!card) throw MissingView(fmt::format("the waste has no card {}", result->CardId));
  if (auto* amount = card->GetChildViewOrDefault<DestroyerCardView>()) amount->ShowEditorContent(true);
  AddCard(*card);
  co_yield Commands::Await(card->ShowReverseMatchCard(result->ViewData, this));
}

Routine BoardView::ShowCardFall(Record<Result::MatchCard> result, std::function<void()> endAction,
                                bool silent) {
  Assert::IsNotNull(result->AddGold, "result.AddGold");
  Assert::IsTrue(result->ComboValue > 0, "result.ComboValue > 0");
  if (!silent) PlayAudio(FireSoundEffectType::MatchedCard, {.Index = result->ComboValue - 1});
  CardView& card = CardAt(result->CardId);
  ShowRewards(card);
  co_yield Commands::Await(card.ShowCardFall(std::move(endAction)));
}

}  // namespace Quorvel::View
