#pragma once

#include <map>
#include <memory>

#include "model/GameTypes.h"
#include "model/results/Result.h"

namespace Quorvel {

class Card;

// Gold by source. The end record shares the chest's own map.
using TypedGoldMap = std::map<ChestGoldType, int>;

// Ends a level. The one record that later readers write into: the level controller and the player's progress
// complete it, and whoever comes after them sees that.
struct LevelEndgame final : Result::Record<Result::GameResult, ResultKind::LevelEndgame> {
  enum class EndgameState { Won, Lost, Abort };

  // Counts for missions. Undo takes plays and combo rewards back, nothing else.
  struct SingleGameMissionsCounter {
    int Undo = 0;
    int Wildcards = 0;
    int Plus5Cards = 0;  // refills of five or more cards
    int ComboGold = 0;
    int ComboCard = 0;
    int ComboWildcard = 0;
    int ComboStar = 0;
    int CardMatchedUnspecified = 0;  // no value card
    int CardMatchedClubs = 0;
    int CardMatchedSpades = 0;
    int CardMatchedHearts = 0;
    int CardMatchedDiamond = 0;
    void MatchCard(const Card* card, bool reverse);
  };

  bool IsCrownRun = false;  // level controller
  bool IsHard = false;      // level controller
  EndgameState State = EndgameState::Won;
  int Score = 0;
  int Booster = 0;           // the score booster, 1 without one
  int TournamentScore = 0;   // player progress
  int ChestStars = 0;        // the level controller may change it, and clear the gold
  int BattlePassPoints = 0;  // player progress
  std::shared_ptr<TypedGoldMap> ChestGold;
  int Dice = 0;
  int CurrentShards = 0;
  int RewardedCardsCount = 0;  // left in the stock before they were paid out
  std::shared_ptr<SingleGameMissionsCounter> MissionsCounter;
  int LostScore = 0;            // these on a quit only
  int LostTournamentScore = 0;  // player progress
  int LostChestStars = 0;
  int LostDice = 0;
  int LostBattlePassPoints = 0;  // player progress
  std::shared_ptr<TypedGoldMap> LostChestGold;
  int LuckyDraws = 0;
  int OldLevel = 0;  // player progress
};

}  // namespace Quorvel
