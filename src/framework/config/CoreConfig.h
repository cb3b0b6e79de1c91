#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/OrderedMap.h"
#include "core/types/CardPack.h"
#include "core/types/Ranges.h"
#include "core/types/Tournaments.h"
#include "framework/config/ConfigurationDelta.h"
#include "framework/config/Economy.h"
#include "model/Tuning.h"

namespace Quorvel {

// A named group of players. A criterion that is absent is not tested; a player has to meet all others.
// Lists mean any of their ranges, and an empty one nobody, unless SegmentTest.cpp says otherwise.
struct SegmentationData {
  using Ranges = std::optional<std::vector<Range>>;

  std::string id;
  Ranges level, totalTier, maxTier, lastTier, currentTier, age, daysSinceLastPurchase, totalPaymentCount;
  std::optional<IdRange> lastBoughtBundleId, boughtBundleId, boughtOfferId, unboughtOfferId, seenOfferId,
      seenMEId, finishedMEId;
  Ranges boughtOfferNumericId, unboughtOfferNumericId, seenOfferNumericId, seenMEnumericId,
      finishedMEnumericId;
  Ranges levelsLast1d, levelsLast3d, levelsLast7d, avgTier3, avgTier5, avgTier10, percentile70Last5;
  std::optional<IdRange> lastBoughtPiggyId, lastBoughtPiggyBundleId, boughtPiggyBundleId;
  Ranges fillsSinceLastBoughtPiggy;
  std::optional<std::vector<VersionsRange>> versions;
  std::optional<IdRange> countries;
  std::optional<std::vector<EntryFeesRange>> belowEntryCoins;
  Ranges levelsWonRow;
  std::optional<std::vector<FloatRange>> daysSinceLastAlbumOpen;
  std::optional<OrderedMap<int, std::vector<Range>>> leftSetCards;
  Ranges allLeftSetCards;
  std::optional<std::vector<LeaguesRange>> allowedLeagues;
  Ranges leagueRank, crownRunRank;
  std::optional<std::vector<FloatRange>> inventoryGold;
  Ranges inventoryFreeplays, inventoryWildcards, inventoryDrawCards, inventoryUndos;
  std::optional<bool> battlePassHasGoldenTicket;
  Ranges battlePassProgressLevel;
  std::optional<IdRange> ruvexs, clubs;
};

struct BaseRefillReward {
  std::optional<int> factor, baseAmount, totalCooldownTimeInMilliseconds;
};

struct BaseFreeGold {
  OrderedMap<CollectablesModel::CardPack::Kind, int> cardPacks;
  std::optional<std::int64_t> cooldownInSeconds;
};

struct BaseLevel {
  struct Stock {
    std::optional<int> baseAmount, perCardExtra;
  };
  std::vector<int> stars, combo;
  std::optional<Stock> stock;
  ComboReward comboReward;
  std::vector<int> boostValues;               // the bets that a player may place on a level
  std::vector<float> spendFactorBoostValues;  // and what each does to the spending that the level aims for
  bool rewardMinBetStars = false;
  bool useSingleStarForMinBetReward = false;
  int boost2MinWorld = 0, boost3MinWorld = 0;  // the worlds that open the second and third bet, from 1
  CardDraw cardDraw;
  std::optional<int> flameFeatureActionCount;  // moves until flames wander
};

// The values for one group of players. Experiments don't touch them.
struct ConfigValues {
  std::string segmentation;
  std::optional<bool> logGlyphWarnings;
  std::optional<double> crownRunFactor;  // of entry costs in the crown run
  BaseRefillReward refillReward;
  BaseFreeGold freeGold;
  BaseLevel level;
};

// The section "core".
struct CoreConfig {
  std::optional<GlobalConfigValues> globalConfig;
  std::vector<ConfigValues> config;  // the last one whose group has the player holds
  std::vector<SegmentationData> segmentations;
  std::vector<LevelEconomy> economy;
  std::vector<Missions> missions;
  std::vector<StarChest> starChests;
};

}  // namespace Quorvel
