#pragma once

namespace Quorvel::Level {

// How a running level stands, for the shop that is opened from inside it.
struct GameState {
  int boardCards = 0;
  int stockCards = 0;
};

}  // namespace Quorvel::Level
