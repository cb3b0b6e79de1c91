#pragma once

#include <functional>

#include "model/Game.h"
#include "model/sampling/SampleResult.h"

namespace Quorvel::Sampling {

// Reads and writes the gold spent so far.
struct Spending {
  std::function<double()> Get;
  std::function<void(double)> Set;
};

struct PlayResult {
  bool won = false;
  double clearance = 0, score = 0, gold = 0, countedDraws = 0;
};

// Plays a level to its end: any card that fits, else the stock, else what the policy buys. Throws when a
// price is missing, and "Can Not Win" after 100 purchases of a kind.
PlayResult PlayWithParameters(Game& game, const SampleParameter& sampleParameter, const Cost& cost,
                              const Spending& spending);

// What it costs to enter the level; halves go to the even neighbour.
int GetCurrentGoldCosts(const SampleParameter& sampleParameter, const Cost& cost);
// The stock size that the level would choose with that generator.
int GetStockCardCount(const GameDefinition& gameDefinition, Random random);

}  // namespace Quorvel::Sampling
