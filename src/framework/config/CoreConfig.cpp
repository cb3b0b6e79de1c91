#include "framework/config/CoreConfig.h"

#include "base/Types.h"

namespace Quorvel {

RECORD(SegmentationData, id, level, totalTier, maxTier, lastTier, currentTier, age, daysSinceLastPurchase,
       totalPaymentCount, lastBoughtBundleId, boughtBundleId, boughtOfferId, unboughtOfferId, seenOfferId,
       seenMEId, finishedMEId, boughtOfferNumericId, unboughtOfferNumericId, seenOfferNumericId,
       seenMEnumericId, finishedMEnumericId, levelsLast1d, levelsLast3d, levelsLast7d, avgTier3, avgTier5,
       avgTier10, percentile70Last5, lastBoughtPiggyId, lastBoughtPiggyBundleId, boughtPiggyBundleId,
       fillsSinceLastBoughtPiggy, versions, countries, belowEntryCoins, levelsWonRow, daysSinceLastAlbumOpen,
       leftSetCards, allLeftSetCards, allowedLeagues, leagueRank, crownRunRank, inventoryGold,
       inventoryFreeplays, inventoryWildcards, inventoryDrawCards, inventoryUndos, battlePassHasGoldenTicket,
       battlePassProgressLevel, ruvexs, clubs)

RECORD(BaseRefillReward, factor, baseAmount, totalCooldownTimeInMilliseconds)
RECORD(BaseFreeGold, cardPacks, cooldownInSeconds)
RECORD(BaseLevel::Stock, baseAmount, perCardExtra)
RECORD(BaseLevel, stars, combo, stock, comboReward, boostValues, spendFactorBoostValues, rewardMinBetStars,
       useSingleStarForMinBetReward, boost2MinWorld, boost3MinWorld, cardDraw, flameFeatureActionCount)
RECORD(ConfigValues, segmentation, logGlyphWarnings, crownRunFactor, refillReward, freeGold, level)
RECORD(CoreConfig, globalConfig, config, segmentations, economy, missions, starChests)

}  // namespace Quorvel
