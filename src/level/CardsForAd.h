#pragma once

#include "base/Routine.h"

namespace Quorvel {

class FTUEBehaviour;
class GameController;

// New cards for an ad, offered to whoever is stuck before the last cards of a level.
class CardsForAd {
 public:
  // `draw` lays the cards on the table. It says whether the level still takes some.
  CardsForAd(GameController& level, std::function<bool()> draw) : level_(level), draw_(std::move(draw)) {}
  void BindCardDrawAd(bool fromFailedState);
  void OnOutOfMoves(FTUEBehaviour* newCardsLesson);

 private:
  Routine Offer();
  void Draw();

  GameController& level_;  // which owns this
  std::function<bool()> draw_;
  bool isCardDrawAdAvailable_ = false;
};

}  // namespace Quorvel
