#include "model/cards/CardContainer.h"

#include "core/Assert.h"
#include "core/extension/GenericEnumerableExtension.h"

namespace Quorvel {

Card* CardContainer::FindCard(int cardId) const {
  const auto place = std::ranges::find(cards_, cardId, &Card::Id);
  return place == cards_.end() ? nullptr : *place;
}
bool CardContainer::HasMovingCard(int cardId) const {
  const Card* card = FindCard(cardId);
  return card && card->IsMovingCard;
}
bool CardContainer::HasCardExceptMovingCard(int cardId) const {
  const Card* card = FindCard(cardId);
  return card && !card->IsMovingCard;
}

int CardContainer::IndexOf(const Card& card) const {
  const auto place = std::ranges::find(cards_, card.Id, &Card::Id);
  return place == cards_.end() ? -1 : static_cast<int>(place - cards_.begin());
}

void CardContainer::Insert(int index, Card& card) { cards_.insert(cards_.begin() + index, &card); }

Card* CardContainer::TakeAt(int index) {
  Card* card = cards_[static_cast<std::size_t>(index)];
  cards_.erase(cards_.begin() + index);
  return card;
}

void CardContainer::ReplaceAt(int index, Card& card) { cards_[static_cast<std::size_t>(index)] = &card; }

Card* StackedCardContainer::TakeCardFromTop() {
  Assert::IsFalse(IsEmpty(), "IsEmpty");
  return IsEmpty() ? nullptr : TakeAt(CardCount() - 1);
}
Card* StackedCardContainer::TakeCardFromBottom() {
  Assert::IsFalse(IsEmpty(), "IsEmpty");
  return IsEmpty() ? nullptr : TakeAt(0);
}

PositionedCard StackedCardContainer::Add(Card& card, int index) {
  const bool isNew = !HasCard(card);
  Assert::IsTrue(isNew, [&] { return fmt::format("card {} is in the pile already", card.Id); });
  if (!isNew) return {&card, IndexOf(card)};
  Insert(index, card);
  return {&card, index};
}

namespace {
// In single precision, halves to the even neighbour.
int Share(int count, float fraction) {
  const float product = static_cast<float>(count) * fraction;
  return static_cast<int>(std::nearbyint(product));
}
}  // namespace

PositionedCard StackedCardContainer::AddCardBelow(Card& card, float belowPercentage) {
  return Add(card, Extension::Rand().Next(0, Share(CardCount(), belowPercentage)));
}
PositionedCard StackedCardContainer::AddCardAbove(Card& card, float abovePercentage) {
  const int highest = std::max(CardCount() - 1, 0);
  return Add(card, Extension::Rand().Next(std::min(Share(CardCount(), abovePercentage), highest), highest));
}

bool StackedCardContainer::Remove(const Card& card) {
  const int index = IndexOf(card);
  if (index >= 0) TakeAt(index);
  return index >= 0;
}

}  // namespace Quorvel
