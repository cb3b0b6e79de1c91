#pragma once

#include "model/board/Board.h"

namespace Quorvel {

// What the lesson about one kind of special card looks for, and what the player does in it.
struct CardLesson {
  enum Way { Explain, Guide };  // a tap anywhere goes on; or one of the cards is played

  CardFeatures Feature;
  std::optional<int> PlannedLevel;  // unless the configuration names one
  bool (*IsInLevel)(const BoardDefinition& board);
  CardList (*Find)(const Board& board);  // on the table, now
  Way How = Explain;

  static const CardLesson& Of(CardFeatures feature);
};

}  // namespace Quorvel
