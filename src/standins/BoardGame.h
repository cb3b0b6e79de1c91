#pragma once

// Stands for the board game, whose shards some cards carry: none runs.
namespace Quorvel::BoardGameFacts {

struct Shards {
  int Distributed = 0;  // over the cards of a level
  int PerDice = 0;      // that make a die
  int Collected = 0;
};
inline Shards CurrentShards() { return {}; }
inline void SetCollectedShards(int /*count*/) {}

}  // namespace Quorvel::BoardGameFacts
