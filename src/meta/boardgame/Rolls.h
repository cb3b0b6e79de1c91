#pragma once

#include "base/Random.h"

namespace Quorvel {

// Plans what the die shows, so that a board is done within a certain number of rolls and they look varied.
// Each roll plans anew; only the last value is remembered, as it shouldn't come twice in a row.
class Rolls {
 public:
  struct Board {
    int Last = 0;         // its last tile, which completes it
    int FirstFinish = 0;  // from here on to the last one, a stop begins the board anew
    int MinRolls = 0, MaxRolls = 0, Rolled = 0;
  };
  // From 1 to 6, for a token on that tile.
  int GetNextRolls(const Board& board, int currentTileIndex);

  explicit Rolls(Random random = Random()) : random_(random) {}

  // One way over the board: some rolls, and a last one within a range.
  struct Lap {
    std::vector<int> rolls;
    int minLastRoll = 0, maxLastRoll = 0;
    int Throws() const { return static_cast<int>(rolls.size()) + 1; }
    // One more roll for the same way. False when all are 1 already.
    bool Split(Random& random);
    // The same number and sum, as different from one another as can be.
    void Rebalnce();
  };

 private:
  using Plan = std::vector<Lap>;
  std::optional<Plan> Search(const Board& board, int currentTileIndex, int rolls);
  std::optional<Plan> Fit(Plan laps, int rolls);
  int NextRoll(const Lap& lap);

  Random random_;
  std::optional<int> lastRoll_;
};

}  // namespace Quorvel
