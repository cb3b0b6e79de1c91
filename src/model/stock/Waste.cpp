/*
 * Adds wildcards to the waste and takes cards off it, keeping the assigner's undealt values in
 * step with the value cards that leave or return. RemoveTop and AddTop undo each other and queue
 * no record, unlike the other two methods.
 */
#include "model/stock/Waste.h"

#include "model/dealing/CardAssigner.h"
#include "model/results/CounterResults.h"

namespace Quorvel {

void Waste::AddWildcard() {
  auto definition = std::make_shared<WildCardDefinition>();
  definition->Id = wildcardIdCounter_++;
  definition->HasGoldRim = true;
  auto record = std::make_shared<Result::DrawWildcard>();
  record->Card = arena_.Make<WildCard>(std::move(definition));
  AddCardOnTop(*record->Card);
  queue_.Add(record);
}

void Waste::ClearBelowTop() {
  if (CardCount() < 2) return;
  auto record = std::make_shared<Result::DestroyCards>();
  // Works from the bottom up, so the card in play stays on top.
  while (CardCount() > 1) {
    const Card* card = TakeCardFromBottom();
    record->CardIds.push_back(card->Id);
    if (const auto* value = Cast<ValueCard>(card)) cardAssigner_.Add(value);
  }
  queue_.Add(record);
}

Card* Waste::RemoveTop() {
  Card* card = TakeCardFromTop();
  if (const auto* value = Cast<ValueCard>(card)) cardAssigner_.Add(value);
  return card;
}

void Waste::AddTop(Card& card) {
  AddCardOnTop(card);
  if (const auto* value = Cast<ValueCard>(&card)) cardAssigner_.Remove(value);
}

}  // namespace Quorvel
