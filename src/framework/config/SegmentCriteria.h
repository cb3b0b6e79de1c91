#pragma once

#include <algorithm>

#include "framework/config/CoreConfig.h"
#include "framework/config/PlayerFacts.h"

// The criteria of a segment that compare one value, or one list of ids, with what the configuration names.
namespace Quorvel::SegmentCriteria {

using Segment = SegmentationData;
using Ids = PlayerFacts::Ids;
using NumericIds = PlayerFacts::NumericIds;

struct NumberCriterion {
  std::string_view Name;
  Segment::Ranges Segment::* Ranges;
  int (*Value)(const PlayerFacts&);
};
inline int Whole(double days) { return static_cast<int>(std::clamp(days, -1e9, 1e9)); }
inline constexpr NumberCriterion numbers[] = {
    {"level", &Segment::level, [](const PlayerFacts& p) { return p.LevelIndex(); }},
    {"totalTier", &Segment::totalTier, [](const PlayerFacts& p) { return p.TotalTier(); }},
    {"maxTier", &Segment::maxTier, [](const PlayerFacts& p) { return p.MaxTier(); }},
    {"lastTier", &Segment::lastTier, [](const PlayerFacts& p) { return p.LastTier(); }},
    {"age", &Segment::age, [](const PlayerFacts& p) { return Whole(p.DaysSinceAccountCreation()); }},
    {"daysSinceLastPurchase", &Segment::daysSinceLastPurchase,
     [](const PlayerFacts& p) { return Whole(p.DaysSinceLastPurchase()); }},
    {"totalPaymentCount", &Segment::totalPaymentCount,
     [](const PlayerFacts& p) { return p.TotalPaymentCount(); }},
    {"levelsLast1d", &Segment::levelsLast1d, [](const PlayerFacts& p) { return p.LevelsWonInLastDays(1); }},
    {"levelsLast3d", &Segment::levelsLast3d, [](const PlayerFacts& p) { return p.LevelsWonInLastDays(3); }},
    {"levelsLast7d", &Segment::levelsLast7d, [](const PlayerFacts& p) { return p.LevelsWonInLastDays(7); }},
    {"avgTier3", &Segment::avgTier3, [](const PlayerFacts& p) { return p.RoundedAverageTier(3); }},
    {"avgTier5", &Segment::avgTier5, [](const PlayerFacts& p) { return p.RoundedAverageTier(5); }},
    {"avgTier10", &Segment::avgTier10, [](const PlayerFacts& p) { return p.RoundedAverageTier(10); }},
    {"percentile70Last5", &Segment::percentile70Last5,
     [](const PlayerFacts& p) { return p.Percentile70Last5Tier(); }},
    {"fillsSinceLastBoughtPiggy", &Segment::fillsSinceLastBoughtPiggy,
     [](const PlayerFacts& p) { return p.FillsSinceLastPurchasePiggy(); }},
    {"levelsWonRow", &Segment::levelsWonRow, [](const PlayerFacts& p) { return p.WonLevelsWithoutLosing(); }},
    {"inventoryFreeplays", &Segment::inventoryFreeplays,
     [](const PlayerFacts& p) { return p.CountOf(GoodTypes::FreePlay); }},
    {"inventoryWildcards", &Segment::inventoryWildcards,
     [](const PlayerFacts& p) { return p.CountOf(GoodTypes::Wildcard); }},
    {"inventoryDrawCards", &Segment::inventoryDrawCards,
     [](const PlayerFacts& p) { return p.CountOf(GoodTypes::CardDraw); }},
    {"inventoryUndos", &Segment::inventoryUndos,
     [](const PlayerFacts& p) { return p.CountOf(GoodTypes::Undo); }},
    {"battlePassProgressLevel", &Segment::battlePassProgressLevel,
     [](const PlayerFacts& p) { return p.BattlePassLevel(); }},
};

struct IdCriterion {
  std::string_view Name;
  std::optional<IdRange> Segment::* Range;
  Ids Of;
  bool MustMatch = true;
  bool IsCaseSensitive = true;
};
inline constexpr IdCriterion ids[] = {
    {"lastBoughtBundleId", &Segment::lastBoughtBundleId, Ids::LastBoughtBundle},
    {"boughtBundleId", &Segment::boughtBundleId, Ids::BoughtBundles},
    {"boughtOfferId", &Segment::boughtOfferId, Ids::BoughtOffers},
    {"unboughtOfferId", &Segment::unboughtOfferId, Ids::BoughtOffers, false},
    {"seenOfferId", &Segment::seenOfferId, Ids::SeenOffers},
    {"seenMEId", &Segment::seenMEId, Ids::SeenMicroEvents},
    {"finishedMEId", &Segment::finishedMEId, Ids::FinishedMicroEvents},
    {"lastBoughtPiggyId", &Segment::lastBoughtPiggyId, Ids::LastBoughtPiggy},
    {"lastBoughtPiggyBundleId", &Segment::lastBoughtPiggyBundleId, Ids::LastBoughtPiggyBundle},
    {"boughtPiggyBundleId", &Segment::boughtPiggyBundleId, Ids::BoughtPiggyBundles},
    {"ruvexs", &Segment::ruvexs, Ids::Device, true, false},
};

struct NumericIdCriterion {
  std::string_view Name;
  Segment::Ranges Segment::* Ranges;
  NumericIds Of;
  bool MustMatch = true;
};
inline constexpr NumericIdCriterion numericIds[] = {
    {"boughtOfferNumericId", &Segment::boughtOfferNumericId, NumericIds::BoughtOffers},
    {"unboughtOfferNumericId", &Segment::unboughtOfferNumericId, NumericIds::BoughtOffers, false},
    {"seenOfferNumericId", &Segment::seenOfferNumericId, NumericIds::SeenOffers},
    {"seenMEnumericId", &Segment::seenMEnumericId, NumericIds::SeenMicroEvents},
    {"finishedMEnumericId", &Segment::finishedMEnumericId, NumericIds::FinishedMicroEvents},
};

}  // namespace Quorvel::SegmentCriteria
