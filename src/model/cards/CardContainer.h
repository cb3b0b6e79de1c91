#pragma once

#include <span>
#include <vector>

#include "model/cards/Card.h"

// The places that hold cards. None of these operations reports anything: their owners do.
namespace Quorvel {

// An ordered list. Cards are found by id, whatever object carries it.
class CardContainer {
 public:
  CardContainer(const CardContainer&) = delete;

  bool HasCard(const Card& card) const { return HasCard(card.Id); }
  bool HasCard(int cardId) const { return FindCard(cardId) != nullptr; }
  bool HasMovingCard(int cardId) const;
  bool HasCardExceptMovingCard(int cardId) const;
  bool IsEmpty() const { return cards_.empty(); }
  int CardCount() const { return static_cast<int>(cards_.size()); }
  virtual Card* FindCard(int cardId) const;  // or none
  const std::vector<Card*>& Cards() const { return cards_; }

 protected:
  CardContainer() = default;
  ~CardContainer() = default;
  int IndexOf(const Card& card) const;  // -1 when it is not here
  void Insert(int index, Card& card);   // at most once for each id
  Card* TakeAt(int index);
  void ReplaceAt(int index, Card& card);  // by one with the same id

 private:
  std::vector<Card*> cards_;
};

struct PositionedCard {
  Card* card = nullptr;
  int index = 0;  // in its pile, from the bottom
};

// A pile: the bottom card is the first one, the top card the last one.
class StackedCardContainer : public CardContainer {
 public:
  Card* Top() const { return IsEmpty() ? nullptr : Cards().back(); }
  Card* TakeCardFromTop();     // none from an empty pile, which is reported
  Card* TakeCardFromBottom();  // the same
  PositionedCard AddCardOnTop(Card& card) { return Add(card, CardCount()); }
  PositionedCard AddCardOnBottom(Card& card) { return Add(card, 0); }
  // At a random place below, or from, the given fraction of the pile. Never on top of a pile with cards.
  PositionedCard AddCardBelow(Card& card, float belowPercentage);
  PositionedCard AddCardAbove(Card& card, float abovePercentage);
  PositionedCard Add(Card& card, int index);
  bool Remove(const Card& card);
};

}  // namespace Quorvel
