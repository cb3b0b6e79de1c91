#pragma once

#include <functional>
#include <optional>
#include <vector>

// How levels are tuned, priced and rewarded: the level rules' share of the game's configuration. The level
// controller hands these records to the level when it starts; they are no part of level documents.
namespace Quorvel {

// How a band of levels deals.
struct LevelTuning {
  int minLevel = 0;                   // first level index it applies to
  std::vector<double> hitOnCardDraw;  // per refill of the stock: the chance that it brings a helping card
  // Per draw after a missed match: the chance of a card that plays nowhere. Its length is how long that
  // lasts.
  std::vector<double> missedCardPunishmentChances;
  // By how many open cards show a number: the chance that the stock does not deal that number too.
  std::vector<double> stockSameCardRejectChance;
  std::optional<int> remainingCardsCount;  // expected in the stock at a win

  // The most of a board of so many cards that the draw luck may aim for.
  double HighestTarget(std::size_t cardCount) const;
};

// Tuning and prices are written by minimum level: a row says only what changes from its level on. This is
// what holds at a level: the value of the highest row up to it that has one; of equal rows, the first. An
// absent number and an empty list say nothing.
template <class Row, class Get>
auto ValueAt(const std::vector<Row>& rows, int levelIndex, Get get) {
  const auto isSaid = [](const auto& value) {
    if constexpr (requires { value.has_value(); }) {
      return value.has_value();
    } else {
      return !value.empty();
    }
  };
  const Row* found = nullptr;
  for (const Row& row : rows) {
    if (row.minLevel <= levelIndex && (!found || row.minLevel > found->minLevel) &&
        isSaid(std::invoke(get, row)))
      found = &row;
  }
  return found ? std::invoke(get, *found) : std::remove_cvref_t<std::invoke_result_t<Get, const Row&>>();
}
LevelTuning LevelTuningAt(const std::vector<LevelTuning>& rows, int levelIndex);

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

// Which reward a combo bucket offers, and how many board cards carry gold. Each list has one chance per
// bucket; the last one holds for all later buckets.
struct ComboReward {
  struct GoldDistributionRange {
    std::optional<float> min;  // 0 when absent
    std::optional<float> max;  // 1 when absent
    float Produce() const;     // from min up to but without max
  };
  // An absent list is a miss and draws no random number; that is not the same as an empty configuration.
  using Chances = std::optional<std::vector<float>>;

  Chances probabilitiesByIndex4;  // a bucket of four cards, whose only reward is its star
  // Else one of five, which adds a card; else one of six, which adds a wildcard.
  Chances probabilitiesByIndex5;
  Chances probabilitiesByIndex4_boost2, probabilitiesByIndex5_boost2;  // with the second score booster
  Chances probabilitiesByIndex4_boost3, probabilitiesByIndex5_boost3;  // with the third
  std::optional<std::vector<GoldDistributionRange>> goldDistributionOnCardsPercentage;
};

// Gold for the end of a level.
struct LevelReward {
  std::optional<int> won;
  std::optional<int> wonAd;
  std::optional<int> wonNewComboSystem;  // spread over the board's gold-carrying cards at set-up
  std::optional<int> lost;
  std::optional<int> lostAd;
};

// What refills of the stock add.
struct CardDraw {
  struct Ad {
    std::optional<int> maxCardsLeft;   // offered while at most so many cards are on the board
    std::optional<int> rewardedCards;  // DrawNewCardCount when absent
  };
  // Players read it: "+5" in GameController.json, and in assets/texts "five cards" (missions.json) and "five
  // more" (lessons.json). Missions count refills of more than four (Stock::DrawNewCards).
  static constexpr int DrawNewCardCount = 5;
  std::optional<Ad> ad;
};

}  // namespace Quorvel
