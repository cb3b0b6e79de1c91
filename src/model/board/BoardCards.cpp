#include "core/Assert.h"
#include "model/board/Board.h"
#include "model/dealing/CardAssigner.h"

// How single cards enter and leave the board, and the decks that deal them.
namespace Quorvel {
namespace {

template <class C, class D>
Card* Make(CardArena& arena, const std::shared_ptr<CardDefinition>& definition) {
  return arena.Make<C>(std::static_pointer_cast<D>(definition));
}

Card* MakeValueCard(CardArena& arena, const std::shared_ptr<CardDefinition>& definition) {
  auto& value = static_cast<ValueCardDefinition&>(*definition);
  if (auto* swapping = Cast<SwappingValueCardDefinition>(definition.get()))
    swapping->OtherValueData =
        swapping->OtherFixedValues ? swapping->OtherFixedValues->AsValueCardData() : std::nullopt;
  if (!value.FixedValues || !value.FixedValues->AsValueCardData())
    return arena.Make<UnassignedCard>(definition);
  switch (definition->Kind) {
    case CardKind::Stepping:
      return Make<SteppingValueCard, SteppingValueCardDefinition>(arena, definition);
    case CardKind::UpDown:
      return Make<UpDownCard, UpDownValueCardDefination>(arena, definition);
    case CardKind::Swapping:
      if (!Cast<SwappingValueCardDefinition>(definition.get())->OtherValueData)
        return arena.Make<UnassignedCard>(definition);
      return Make<SwappingValueCard, SwappingValueCardDefinition>(arena, definition);
    default:
      return Make<ValueCard, ValueCardDefinition>(arena, definition);
  }
}

}  // namespace

Card* Board::CreateCard(const std::shared_ptr<CardDefinition>& definition) {
  if (!definition) return nullptr;
  switch (definition->Kind) {
    case CardKind::Unassigned:
      return arena_.Make<UnassignedCard>(definition);
    case CardKind::Value:
    case CardKind::Stepping:
    case CardKind::UpDown:
    case CardKind::Swapping:
      return MakeValueCard(arena_, definition);
    case CardKind::Wild:
      return Make<WildCard, WildCardDefinition>(arena_, definition);
    case CardKind::Wind:
      return Make<WindCard, WindCardDefinition>(arena_, definition);
    case CardKind::Bomb:
      return Make<BombCard, BombCardDefinition>(arena_, definition);
    case CardKind::MagicDie:
      return Make<MagicDieCard, MagicDieCardDefinition>(arena_, definition);
    case CardKind::StockModifier:
      return Make<StockModifierCard, StockModifierCardDefinition>(arena_, definition);
    case CardKind::ClearCards:
      return Make<ClearCardsCard, ClearCardsCardDefinition>(arena_, definition);
    case CardKind::Gold:
      return Make<GoldCard, GoldCardDefinition>(arena_, definition);
    case CardKind::Seed:
      return Make<SeedCard, SeedCardDefinition>(arena_, definition);
    case CardKind::Vase:
      return Make<VaseCard, VaseCardDefinition>(arena_, definition);
    case CardKind::DefreezeGroup:
      return Make<DefreezeGroupCard, DefreezeGroupCardDefinition>(arena_, definition);
    case CardKind::Bear:
      return Make<BearCard, BearCardDefinition>(arena_, definition);
    case CardKind::Honey:
      return Make<HoneyCard, HoneyCardDefinition>(arena_, definition);
    case CardKind::Defreeze:
      return Make<DefreezeCard, DefreezeCardDefinition>(arena_, definition);
    case CardKind::Lock:
      return Make<LockCard, LockCardDefinition>(arena_, definition);
    case CardKind::Key:
      return Make<KeyCard, KeyCardDefinition>(arena_, definition);
    case CardKind::Constraint:
      return Make<ConstraintCard, ConstraintCardDefinition>(arena_, definition);
    case CardKind::CardDeck:
      return Make<CardDeckCard, CardDeckCardDefinition>(arena_, definition);
  }
  return nullptr;
}

Card* Board::AddNewCard(const std::shared_ptr<CardDefinition>& definition) {
  Card* card = CreateCard(definition);
  Assert::IsNotNull(card, "CreateCard(definition)");
  if (!card) return nullptr;
  AddCard(*card);
  ++currentBoardTotalCards_;
  return card;
}

void Board::AddCard(Card& card) {
  const bool isNew = !HasCard(card);
  Assert::IsTrue(isNew, [&] { return fmt::format("card {} is on the board already", card.Id); });
  if (!isNew) return;
  Insert(CardCount(), card);
  Register(card, true);
  if (auto* deck = Cast<CardDeckCard>(&card)) cardDeckCards_.push_back(deck);
}

void Board::RemoveCardAndUpdateCardLists(Card& card) {
  const int index = IndexOf(card);
  Assert::IsTrue(index >= 0, [&] { return fmt::format("card {} is not on the board", card.Id); });
  if (index < 0) return;
  Card* removed = TakeAt(index);
  Register(*removed, false);
  if (Is<CardDeckCard>(removed))
    std::erase_if(cardDeckCards_, [&](const auto* deck) { return deck == removed; });
}

void Board::Register(Card& card, bool isHere) {
  const auto id = static_cast<std::size_t>(card.Id);
  byId_.resize(std::max(byId_.size(), id + 1));
  byId_[id] = isHere ? &card : nullptr;
  const int change = isHere ? 1 : -1;
  if (card.IsMovingCard) movingCardCount_ += change;
  if (Is<DefreezeGroupCard>(card)) defreezeGroupCount_ += change;
  isPlayableKnown_ = false;
}

void Board::RemoveCard(Card& card) {
  RemoveCardAndUpdateCardLists(card);
  TryToPlayCardDeck(card);
}

Card* Board::AssignCard(Card& card) {
  const int index = IndexOf(card);
  Card* dealt = cardAssigner_.AssignBoardCard(&card);
  Assert::IsNotNull(dealt, "AssignBoardCard(card)");
  Assert::IsTrue(index >= 0, "cards.Contains(card)");
  if (!dealt || index < 0) return &card;
  ReplaceAt(index, *dealt);
  std::ranges::replace(playable_, FindCard(card.Id), dealt);  // covered as before
  byId_[static_cast<std::size_t>(card.Id)] = dealt;
  return dealt;
}

void Board::AssignCards(const CardList& cards) {
  for (Card* card : cards) AssignCard(*card);
}

// --- Card decks. A deck deals its next card when the one it dealt last leaves the board, and goes with the
// last one.

CardDeckCard* Board::GetCardDeckForCard(const Card& card) const {
  const auto deck = std::ranges::find_if(
      cardDeckCards_, [&](const CardDeckCard* deck) { return deck->CardDefinition().ContainsCard(card.Id); });
  return deck == cardDeckCards_.end() ? nullptr : *deck;
}

void Board::TryToPlayCardDeck(const Card& playedCard) {
  std::vector<CardDeckCard*> exhausted;
  for (CardDeckCard* deck : std::vector(cardDeckCards_)) {
    if (!deck->CardDefinition().ContainsCard(playedCard.Id)) continue;
    if (deck->CardDefinition().IsEmpty()) {
      exhausted.push_back(deck);
    } else {
      PlayCardDeckTopCard(*deck, false);
    }
  }
  for (CardDeckCard* deck : exhausted) {
    RemoveCardAndUpdateCardLists(*deck);
    auto record = std::make_shared<Result::CardDeckComplete>();
    record->CardDeck = deck;
    queue_.Add(record);
  }
}

Card* Board::PlayCardDeckTopCard(CardDeckCard& cardDeck, bool overwriteHighlightable) {
  const auto definition = cardDeck.CardDefinition().PopCard();
  if (!definition) return nullptr;
  Card* card = cardDeck.GetGeneratedCard(definition->Id);
  if (!card) {
    card = AddNewCard(definition);
    if (!card) return nullptr;
    if (IsCardPartiallyUnassigned(*card) || Is<MagicDieCard>(card)) card = AssignCard(*card);
    cardDeck.AddGeneratedCard(definition->Id, card);
  } else {
    AddCard(*card);
  }
  auto record = std::make_shared<Result::ShowCardFromDeck>();
  record->Card = card;
  record->CardDeckCardId = cardDeck.Id;
  record->RemainingCards = cardDeck.CardDefinition().RemainingCardsCount();
  record->OverwriteHighlightable = overwriteHighlightable;
  queue_.Add(record);
  return card;
}

}  // namespace Quorvel
