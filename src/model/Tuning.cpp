#include "model/Tuning.h"

#include "base/Random.h"
#include "base/Types.h"

namespace Quorvel {

RECORD(LevelTuning, minLevel, hitOnCardDraw, missedCardPunishmentChances, stockSameCardRejectChance,
       remainingCardsCount)
RECORD(Cost, levelEntry, wildcard, undo, cardDraw)
RECORD(LevelScore, absoluteLevelIndex, score)

RECORD(ComboReward::GoldDistributionRange, min, max)
RECORD(ComboReward, probabilitiesByIndex4, probabilitiesByIndex5, probabilitiesByIndex4_boost2,
       probabilitiesByIndex5_boost2, probabilitiesByIndex4_boost3, probabilitiesByIndex5_boost3,
       goldDistributionOnCardsPercentage)
RECORD(LevelReward, won, wonAd, wonNewComboSystem, lost, lostAd)
RECORD(CardDraw::Ad, maxCardsLeft, rewardedCards)
RECORD(CardDraw, ad)

double LevelTuning::HighestTarget(std::size_t cardCount) const {
  const auto cards = static_cast<double>(cardCount);
  return (cards - remainingCardsCount.value_or(0)) / cards;
}

LevelTuning LevelTuningAt(const std::vector<LevelTuning>& rows, int levelIndex) {
  LevelTuning merged;
  merged.hitOnCardDraw = ValueAt(rows, levelIndex, &LevelTuning::hitOnCardDraw);
  merged.missedCardPunishmentChances = ValueAt(rows, levelIndex, &LevelTuning::missedCardPunishmentChances);
  merged.stockSameCardRejectChance = ValueAt(rows, levelIndex, &LevelTuning::stockSameCardRejectChance);
  merged.remainingCardsCount = ValueAt(rows, levelIndex, &LevelTuning::remainingCardsCount);
  return merged;
}

float ComboReward::GoldDistributionRange::Produce() const {
  const float low = min.value_or(0), high = max.value_or(1);
  const float r = static_cast<float>(Random::Shared()() >> 40) * 0x1p-24f;  // exact, so never rounded up to 1
  return low + (high - low) * r;
}

}  // namespace Quorvel
