#pragma once

#include <optional>
#include <vector>

// How a band of levels is tuned and priced. The configuration fills these records for the player's level.
namespace Quorvel {

struct LevelTuning {
  int minLevel = 0;                   // first level index it applies to
  std::vector<double> hitOnCardDraw;  // per refill of the stock: the chance that it brings a helping card
  // Per draw after a missed match: the chance of a card that plays nowhere. Its length is how long that
  // lasts.
  std::vector<double> missedCardPunishmentChances;
  // By how many open cards show a number: the chance that the stock does not deal that number too.
  std::vector<double> stockSameCardRejectChance;
  std::optional<int> remainingCardsCount;  // expected in the stock at a win
};

// Gold prices. The last entry of a list holds for every later purchase.
struct Cost {
  std::optional<int> levelEntry;
  std::optional<int> wildcard;
  std::vector<int> undo;
  std::vector<int> cardDraw;
};

struct LevelScore {
  int absoluteLevelIndex = 0;
  int score = 0;
};

}  // namespace Quorvel
