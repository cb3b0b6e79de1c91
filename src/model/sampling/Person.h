#pragma once

#include <functional>

#include "model/Game.h"
#include "model/sampling/LevelValues.h"

// People at a level. They see what lies open on the board and nothing else, and take nothing back.
namespace Quorvel::Sampling {

struct Skill {
  double Plans;  // the share of taps that are thought about; others go to any card that fits
  int Sees;      // so many cards of a run
};
inline constexpr Skill playsAnyhow{0, 0}, isAverage{0.5, 4}, plansAhead{1, 10};

// The card on the board that such a person plays next; none when nothing fits.
const Card* ChooseCard(Game& game, const Skill& skill);

struct Attempt {
  bool IsWon = false;
  int CardsLeft = 0;     // on the board
  int Choices = 0;       // taps for which more than one card fitted
  int Draws = 0;         // without the first card, which lies there from the start
  int FittingDraws = 0;  // that brought something to play
  int LongestBlank = 0;  // draws in a row that didn't
  double Gold = 0;       // in the chest
};

// Plays until the level is won, or nothing fits, the stock is empty and `getHelp`, if there is one, got no
// help.
Attempt PlayLevel(Game& game, const Skill& skill, const std::function<bool()>& getHelp = {});

// Entry costs that a player may spend on a level before the draw luck helps fully.
inline constexpr double UsualTargetFactor = 1.5;

// The first try at a level, without help. The index says how the level is tuned and sizes its stock; the same
// seed gives the same play. `records`, if given, gets all that happens.
Attempt TryLevel(const GameDefinition& level, int index, const LevelValues& values, const Skill& skill,
                 int seed, std::shared_ptr<ResultQueue> records = nullptr);

}  // namespace Quorvel::Sampling
