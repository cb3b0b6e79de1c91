/*
 * Runs the draw pile: it fills the pile with faceless placeholders, has the card assigner give
 * them faces when they leave it, and reports what happens as records on the result queue.
 * Positions count from the bottom, so the top card sits at CardCount() - 1. Init has to run before
 * cards are drawn, refilled or rewarded, since those steps use the board, waste, chest and other
 * partners it sets. Value cards that go back to the undealt ones are handed to the assigner, and
 * undoing a removal takes them from it again. Undo steps expect to run in the reverse order of
 * play.
 */
#include "model/stock/Stock.h"

#include "core/Assert.h"
#include "core/extension/GenericEnumerableExtension.h"
#include "model/dealing/CardAssigner.h"
#include "model/Game.h"

namespace Quorvel {

Stock::Stock(ResultQueueManager& queue, Game& game, CardAssigner& cardAssigner, CardArena& arena,
             const std::optional<StockDefinition>& definition, std::optional<int> stockCut,
             std::optional<int> minStockLeft, int fixedCount)
    : queue_(queue), game_(game), cardAssigner_(cardAssigner), arena_(arena) {
  if (!definition) return;
  int count = definition->CardCount;
  // The cut applies only when both numbers are given, and it stops at the larger of the two
  // floors. With 20 cards, a minimum of 10 and 3 fixed cards, a cut of 5 leaves 15 and a cut of 15
  // leaves 10.
  if (stockCut && minStockLeft) count = std::max(fixedCount, std::max(*minStockLeft, count - *stockCut));
  auto record = std::make_shared<Result::InitStock>();
  record->Cards = AddPlaceholders(count);
  queue_.Add(record);
  TotalCardCount = CardCount();
}

void Stock::Init(Board& board, Waste& waste, Score& score, Chest& chest, ArtSystem& artSystem,
                 const LevelTuning& levelTuning) {
  board_ = &board;
  waste_ = &waste;
  score_ = &score;
  chest_ = &chest;
  artSystem_ = &artSystem;
  hitOnCardDraw_ = levelTuning.hitOnCardDraw;
}

// A zero or negative amount adds nothing, which ChangeBy relies on. Ids come from a counter that
// only rises, so a card taken away never shares its id with a later one.
std::vector<Card*> Stock::AddPlaceholders(int amount) {
  std::vector<Card*> cards;
  for (int i = 0; i < amount; ++i) {
    cards.push_back(arena_.Make<UnassignedCard>(cardIdCounter_++));
    AddCardOnBottom(*cards.back());
  }
  return cards;
}

// The count reported is that of the refills so far, not of the cards drawn.
void Stock::ReportIfEmpty() {
  if (!IsEmpty()) return;
  auto record = std::make_shared<Result::OutOfCards>();
  record->DrawCount = drawCardsCount_;
  queue_.Add(record);
}

// --- Dealing and drawing

std::optional<CardFeatures> Stock::ForcedFeature(int position) const {
  // No value means that no forced card was set up; once one is, the other positions ask for None
  // explicitly. A wand wins if both kinds were requested.
  if (!forcedSpecialCardIndex_) return std::nullopt;
  if (position != *forcedSpecialCardIndex_) return CardFeatures::None;
  return drawForcedWand_ ? CardFeatures::Wand : drawForcedArrow_ ? CardFeatures::Arrow : CardFeatures::None;
}

// Gives a placeholder its face and leaves a card that already has one as it is. The result may be
// another object, and putting it in the placeholder's place is left to the caller. If the assigner
// returns nothing, the placeholder itself comes back, so callers always have a card to go on with.
Card* Stock::Deal(Card& card, int position, const std::optional<FixedCardValues>& fixedValues,
                  int punishmentLevel) {
  auto* placeholder = Cast<UnassignedCard>(&card);
  if (!placeholder) return &card;
  Card* dealt =
      cardAssigner_.AssignStockCard(placeholder, fixedValues, punishmentLevel, ForcedFeature(position));
  Assert::IsNotNull(dealt, "AssignStockCard");
  return dealt ? dealt : &card;
}

void Stock::AssignFixedCards(const std::vector<std::optional<FixedCardValues>>& fixedValues) {
  // Entries beyond the size of the stock are ignored, and empty entries leave their placeholder to
  // be dealt later. In a stock of 20, entry 0 goes to position 19 and entry 3 to position 16.
  for (int i = 0; i < static_cast<int>(fixedValues.size()) && i < CardCount(); ++i) {
    if (!fixedValues[static_cast<std::size_t>(i)]) continue;
    const int position = CardCount() - 1 - i;
    auto record = std::make_shared<Result::AssignCard>();
    record->Card = Deal(*Cards()[static_cast<std::size_t>(position)], position,
                        fixedValues[static_cast<std::size_t>(i)], 0);
    ReplaceAt(position, *record->Card);
    queue_.Add(record);
  }
}

void Stock::DefineForcedSpecialCardIndex(bool drawForcedArrow, bool drawForcedWand) {
  drawForcedArrow_ = drawForcedArrow;
  drawForcedWand_ = drawForcedWand;
  if (!drawForcedArrow && !drawForcedWand) return;
  Assert::IsTrue(TotalCardCount > 4, "TotalCardCount > 4");
  // The place is compared with positions counted from the bottom, as passed to Deal. More than 4
  // cards are needed for the lower bound to stay below the upper one: 5 cards give 2 and 3.
  if (TotalCardCount > 4) forcedSpecialCardIndex_ = Extension::Rand().Next(2, TotalCardCount - 2);
}

void Stock::DrawCard(int missedCardPunishmentLevel) {
  Card* card = TakeCardFromTop();
  if (!card) return;
  ++DrawnCardsCount;
  if (Is<UnassignedCard>(card)) {
    auto assigned = std::make_shared<Result::AssignCard>();
    // The card is already off the pile, so CardCount() equals the position it had. A card put back
    // by an undo still has its face and skips this step.
    assigned->Card = card = Deal(*card, CardCount(), std::nullopt, missedCardPunishmentLevel);
    queue_.Add(assigned);
  }
  waste_->AddCardOnTop(*card);
  auto record = std::make_shared<Result::DrawCard>();
  record->CardId = card->Id;
  record->IsLuckyCard = card->IsLuckyCard();
  queue_.Add(record);
  if (auto* special = Cast<SpecialCard>(card)) {
    // A special card touches the waste only briefly and leaves it before it acts. The playable
    // cards are collected first, because UpdateBoard is handed the state from before the card was
    // played.
    waste_->TakeCardFromTop();
    CardList playable = board_->PlayableCards();
    game_.PlaySpecial(special, SpecialLocation::Waste);
    std::vector<ClearCardsCard*> clearers;
    if (auto* clearer = Cast<ClearCardsCard>(special)) clearers.push_back(clearer);
    board_->UpdateBoard(std::move(playable), clearers, false);
  }
  // Checked last, so that it sees the stock as a special card has left it.
  ReportIfEmpty();
}

// --- Refills

void Stock::DrawNewCards(bool isBonusDrawCard, bool fromAd) {
  // An ad may end only after the player has bought some.
  Assert::IsTrue(fromAd || IsEmpty(), "New Cards drawn, but there are still cards in the queue!");
  // The chance is picked by the number of earlier refills, and the last entry serves all later
  // ones: with 0.2 and 0.5, the third refill uses 0.5 again. Without entries, -1 lies below any
  // random number from 0 up, so no helping card is planted.
  const auto& chances = hitOnCardDraw_;
  const double chance =
      chances.empty() ? -1 : chances[std::min<std::size_t>(drawCardsCount_, chances.size() - 1)];
  ++drawCardsCount_;
  int amount = isBonusDrawCard ? CardDraw::DrawNewCardCount + 1 : CardDraw::DrawNewCardCount;
  // The amount for an ad replaces the one worked out above, including the bonus card.
  if (fromAd) {
    const auto ad = game_.CardDraw ? game_.CardDraw->ad : std::nullopt;
    amount = ad ? ad->rewardedCards.value_or(CardDraw::DrawNewCardCount) : CardDraw::DrawNewCardCount;
  }
  TotalCardCount += amount;
  artSystem_->RecalculateTargetValue();

  auto record = std::make_shared<Result::DrawNewCards>();
  record->Cards = AddPlaceholders(amount);
  record->BonusCardActive = isBonusDrawCard;
  if (chance >= Extension::Rand().NextDouble()) PlantHelpingCard(record->Cards);
  queue_.Add(record);
  if (amount > 4) ++game_.LocalMissionsCounter->Plus5Cards;
  // Comes after the record of the new cards is queued and the helping card is planted, because
  // drawing deals the first of these cards at once.
  if (waste_->IsEmpty()) DrawCard(0);
}

// One of the new cards will be playable, unless another one turns out playable before it. Never at the same
// place as in the refill before.
void Stock::PlantHelpingCard(const std::vector<Card*>& cards) {
  std::vector<int> candidates;
  for (int i = 0; i < static_cast<int>(cards.size()); ++i) {
    if (i != lastDrawnHelpCardIndex_) candidates.push_back(i);
  }
  if (candidates.empty()) return;
  // Scales the random number to the candidate list and rounds it. With 5 cards and index 2 used
  // last, the candidates are 0, 1, 3 and 4; a random 0.6 gives 1.8, rounded to 2, which is index
  // 3. A single card at the index used last leaves no candidate, and nothing is planted.
  const double place = Extension::Rand().NextDouble() * static_cast<double>(candidates.size() - 1);
  lastDrawnHelpCardIndex_ = candidates[static_cast<std::size_t>(std::nearbyint(place))];
  const int helpingId = cards[static_cast<std::size_t>(lastDrawnHelpCardIndex_)]->Id;
  for (const Card* card : cards) {
    if (card->Id != helpingId) cardAssigner_.AddRemoveForcedHelpingCardId(card->Id, helpingId);
  }
  cardAssigner_.AddForcedHelpingCardId(helpingId);
}

// --- Cards from combos and boosters

std::shared_ptr<Result::AddComboCards> Stock::AddComboPlaceholderCards(int amount) {
  // Unlike AddPlaceholders, this does not put the cards into the pile; AddComboCards does that.
  std::vector<Card*> cards;
  for (int i = 0; i < amount; ++i) cards.push_back(arena_.Make<UnassignedCard>(cardIdCounter_++));
  return AddComboCards(cards);
}

std::shared_ptr<Result::AddComboCards> Stock::AddComboWildCards(
    int amount, std::span<const std::optional<CardColor>> colors) {
  std::vector<Card*> cards;
  for (int i = 0; i < amount; ++i) {
    auto definition = std::make_shared<WildCardDefinition>();
    definition->Id = cardIdCounter_++;
    definition->IsFrontSideAlways = true;
    // Colors may be fewer than the cards. A wildcard without a color gets no filter but a gold
    // rim.
    const auto color =
        static_cast<std::size_t>(i) < colors.size() ? colors[static_cast<std::size_t>(i)] : std::nullopt;
    if (color) {
      definition->Filter = ValueCardDataFilter(std::nullopt, std::nullopt, color);
    } else {
      definition->HasGoldRim = true;
    }
    cards.push_back(arena_.Make<WildCard>(std::move(definition)));
  }
  return AddComboCards(cards);
}

std::shared_ptr<Result::AddComboCards> Stock::AddComboCards(const std::vector<Card*>& cards) {
  Assert::IsFalse(cards.empty(), "cards.Any()");
  for (Card* card : cards) {
    if (Is<WildCard>(card)) {
      AddCardAbove(*card, 0.7f);
    } else {
      AddCardBelow(*card, 0.3f);
    }
  }
  // The first card of the list is to be drawn first, at the places that chance has given to all.
  std::vector<int> positions;
  // Positions are read only after all cards are in, since each insertion can shift the earlier
  // ones.
  for (const Card* card : cards) positions.push_back(IndexOf(*card));
  std::ranges::sort(positions);
  for (const Card* card : cards) Remove(*card);
  auto record = std::make_shared<Result::AddComboCards>();
  // Filling the lowest position first keeps every recorded index valid, as later cards go in above
  // it. If A, B and C landed at 12, 4 and 9, then C goes to 4, B to 9 and A to 12, where it is
  // reached first.
  for (std::size_t i = 0; i < cards.size(); ++i) {
    Card* card = cards[cards.size() - 1 - i];
    Add(*card, positions[i]);
    record->PositionedCards.push_back({card, positions[i]});
  }
  TotalCardCount += static_cast<int>(cards.size());
  return record;
}

// Only translates the record into ids. The cards themselves are taken out by Undo.
std::shared_ptr<Result::ReverseAddComboCards> Stock::GetReverseRewardCards(
    const Result::AddComboCards& record) {
  auto reverse = std::make_shared<Result::ReverseAddComboCards>();
  for (const auto& [card, index] : record.PositionedCards) reverse->CardIds.push_back(card->Id);
  return reverse;
}

// --- Cards taken away

Card* Stock::RemoveFromTop(bool canShow) {
  Card* card = TakeCardFromTop();
  if (!card) return nullptr;
  // The report that the stock ran out is queued before the records of the card that emptied it.
  ReportIfEmpty();
  card = Deal(*card, CardCount(), std::nullopt, 0);
  auto assigned = std::make_shared<Result::AssignCard>();
  assigned->Card = card;
  queue_.Add(assigned);
  auto removed = std::make_shared<Result::RemoveCard>();
  removed->Card = card;
  removed->ShowCard = canShow;
  queue_.Add(removed);
  return card;
}

Card* Stock::TakeValueFromTop() {
  Card* card = TakeCardFromTop();
  if (const auto* value = Cast<ValueCard>(card)) cardAssigner_.Add(value);
  return card;
}

void Stock::RewardRemainingCards(bool showGold) {
  auto record = std::make_shared<Result::RewardRemainingCards>();
  // The reward starts at 10 and grows by 5 with each card, the waste's top card first; a wildcard
  // pays double its step. A value card, a wildcard and a value card earn 10, 30 and 20. Without
  // gold, the cards are still taken and recorded with 0.
  int amount = 10;
  const auto reward = [&](Card* card) {
    const int gold = showGold ? amount * (Is<WildCard>(card) ? 2 : 1) : 0;
    record->CardRewards.push_back(
        {card, chest_->AddGold(ChestGoldType::StockReward, gold), score_->IncreaseScore(gold)});
    amount += 5;
  };
  if (!waste_->IsEmpty()) reward(waste_->TakeCardFromTop());
  while (!IsEmpty()) reward(TakeCardFromTop());
  queue_.Add(record);
}

// --- Special cards

void Stock::Special(SpecialCard& card, SpecialLocation location) {
  if (auto* modifier = Cast<StockModifierCard>(&card)) PlayModifier(*modifier, location);
  if (auto* die = Cast<MagicDieCard>(&card)) PlayDie(*die, location);
}

Stock::Change Stock::ChangeBy(int amount) {
  Change change;
  for (Card* card : AddPlaceholders(amount)) change.first.push_back({card, 0});
  // Stops early when the stock runs out, so the total follows the cards actually moved: a change
  // of -5 with 3 cards left removes 3. For a positive amount this loop does not run.
  for (; amount < 0 && !IsEmpty(); ++amount) change.second.push_back(TakeValueFromTop());
  TotalCardCount += static_cast<int>(change.first.size()) - static_cast<int>(change.second.size());
  return change;
}

void Stock::PlayModifier(StockModifierCard& card, SpecialLocation location) {
  Assert::AreNotEqual(0, card.StockChangeAmount, "StockChangeAmount");
  auto record = std::make_shared<Result::StockModifier>();
  std::tie(record->AddedCards, record->RemovedCards) = ChangeBy(card.StockChangeAmount);
  record->Location = location;
  record->SpecialCard = &card;
  queue_.Add(record);
  ReportIfEmpty();
}

void Stock::PlayDie(MagicDieCard& card, SpecialLocation location) {
  // A result that is already set is kept; otherwise the roll is stored in the card.
  if (!card.RollResult)
    card.RollResult = cardAssigner_.GetRandomMagicDieRollResultForBoardByForceType(std::nullopt);
  auto record = std::make_shared<Result::MagicDie>();
  std::tie(record->AddedCards, record->RemovedCards) =
      ChangeBy(MagicDieCard::GetStockModificationCount(*card.RollResult));
  if (*card.RollResult == MagicDieRollResult::Gold)
    record->CardReward = chest_->AddGold(ChestGoldType::GoldSpecial, 200);
  record->Location = location;
  record->SpecialCard = &card;
  record->RollResult = *card.RollResult;
  // Here the empty stock is reported inside the die's own record instead of as a separate one.
  if (IsEmpty()) {
    record->OutOfCards = std::make_shared<Result::OutOfCards>();
    record->OutOfCards->DrawCount = drawCardsCount_;
  }
  queue_.Add(record);
}

// Cards that were dealt in the meantime are other objects now, and their value returns to the undealt ones.
std::vector<Card*> Stock::TakeOut(const std::vector<PositionedCard>& added) {
  std::vector<Card*> taken;
  for (const auto& [card, index] : added) {
    // The lookup goes by id because a dealt card keeps the id of its placeholder.
    Card* current = FindCard(card->Id);
    Assert::IsNotNull(current, "HasCard(card)");
    if (!current) continue;
    Remove(*current);
    if (const auto* value = Cast<ValueCard>(current)) cardAssigner_.Add(value);
    taken.push_back(current);
  }
  return taken;
}

// Puts the removed cards back as they lay, and takes the added ones out again.
Stock::Change Stock::Revert(const std::vector<PositionedCard>& added, const std::vector<Card*>& removed) {
  Change change;
  // Removed cards are listed from the top down, so they go back in reverse: if A lay on B, B is
  // placed first. Their values leave the undealt ones again.
  for (Card* card : std::views::reverse(removed)) {
    const PositionedCard placed = AddCardOnTop(*card);
    change.first.push_back({placed.card, placed.index});
    if (const auto* value = Cast<ValueCard>(card)) cardAssigner_.Remove(value);
  }
  change.second = TakeOut(added);
  TotalCardCount += static_cast<int>(change.first.size()) - static_cast<int>(change.second.size());
  return change;
}

void Stock::ReverseSpecial(const Result::Special& record) {
  const auto report = [&]<class T>(std::shared_ptr<T> reverse, const auto& played) {
    std::tie(reverse->AddedCards, reverse->RemovedCards) = Revert(played.AddedCards, played.RemovedCards);
    reverse->Location = played.Location;
    reverse->SpecialCard = played.SpecialCard;
    queue_.Add(reverse);
  };
  if (const auto* modifier = Cast<Result::StockModifier>(&record)) {
    report(std::make_shared<Result::ReverseStockModifier>(), *modifier);
  } else if (const auto* die = Cast<Result::MagicDie>(&record)) {
    report(std::make_shared<Result::ReverseMagicDie>(), *die);
  }
  // Taking back added cards can leave the stock empty once more.
  ReportIfEmpty();
}

// --- Undo

void Stock::Undo(const BaseResult& record) {
  if (const auto* draw = Cast<Result::DrawCard>(&record)) {
    // The drawn card must be on top of the waste again, so everything played onto it has to be
    // undone before.
    Card* card = waste_->TakeCardFromTop();
    Assert::IsTrue(card && card->Id == draw->CardId, "cardId == cardFromCurrent.Id");
    if (!card) return;
    cardAssigner_.UndoLastDrawnCardSave();
    AddCardOnTop(*card);
    --DrawnCardsCount;
    auto reverse = std::make_shared<Result::ReverseDrawCard>();
    reverse->CardId = draw->CardId;
    queue_.Add(reverse);
  } else if (const auto* added = Cast<Result::AddComboCards>(&record)) {
    // No reverse record is queued here; GetReverseRewardCards builds it for the caller.
    TotalCardCount -= static_cast<int>(added->PositionedCards.size());
    TakeOut(added->PositionedCards);
    ReportIfEmpty();
  } else if (const auto* removed = Cast<Result::RemoveCard>(&record)) {
    // The card returns with the face it was dealt on removal, so it will not be dealt anew.
    AddCardOnTop(*removed->Card);
    auto reverse = std::make_shared<Result::ReverseRemoveCard>();
    reverse->Card = removed->Card;
    queue_.Add(reverse);
  }
}

}  // namespace Quorvel
