#pragma once

#include <optional>
#include <vector>

// The level rules' share of the game's configuration. The level controller hands these records to the level
// when it starts; they are no part of level documents.
namespace Quorvel {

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
  Chances
      probabilitiesByIndex5;  // else one of five, which adds a card; else one of six, which adds a wildcard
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
  static constexpr int DrawNewCardCount = 5;
  std::optional<Ad> ad;
};

}  // namespace Quorvel
