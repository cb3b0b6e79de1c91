#pragma once

#include <expected>
#include <string>

#include "model/sampling/SampleResult.h"

namespace Quorvel {
class Game;
class Random;
struct Cost;
struct GameDefinition;
}  // namespace Quorvel

// The automatic player: taps any card that fits, draws when none does, and buys by its policy.
namespace Quorvel::Sampling {

struct PlayResult {
  bool won = false;
  double clearance = 0, score = 0, gold = 0;
  int countedDraws = 0;
};

// Plays to the end and adds what that costs to the spending. An error when a price is missing, or when even
// a hundred purchases didn't win the level.
std::expected<PlayResult, std::string> PlayWithParameters(Game& game, const SampleParameter& parameter,
                                                          const Cost& cost, double& spending);
// The entry cost, which the crown run multiplies. None without a price.
std::optional<int> GetCurrentGoldCosts(const SampleParameter& parameter, const Cost& cost);
int GetStockCardCount(const GameDefinition& definition, Random& random);  // as a new level chooses it

}  // namespace Quorvel::Sampling
