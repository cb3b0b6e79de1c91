#pragma once

#include "model/cards/CardArena.h"
#include "model/cards/CardContainer.h"
#include "model/results/ResultQueue.h"

namespace Quorvel {

class CardAssigner;

// The pile whose top card the board's cards are matched with.
class Waste final : public StackedCardContainer {
 public:
  static constexpr int WildcardIdOffset = 200000;
  Waste(ResultQueueManager& queue, CardAssigner& cardAssigner, CardArena& arena)
      : queue_(queue), cardAssigner_(cardAssigner), arena_(arena) {}

  void AddWildcard();
  void ClearBelowTop();
  // These return the value to the undealt ones, or take it from them.
  Card* RemoveTop();
  void AddTop(Card& card);

 private:
  ResultQueueManager& queue_;
  CardAssigner& cardAssigner_;
  CardArena& arena_;
  int wildcardIdCounter_ = WildcardIdOffset;
};

}  // namespace Quorvel
