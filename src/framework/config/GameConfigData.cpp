#include "framework/config/GameConfigData.h"

#include "backend/records/ClubRecords.h"
#include "base/Types.h"

namespace Quorvel {

RECORD(ContentFeatures, contentVersion, minLevelExistingUsers, cardFeatures)
RECORD(ArtConfig, tuning, specialTuning)
RECORD(LvlDiffCurve, id, multipliers)
RECORD(VersionedPolicyInfo, versionId, url)
RECORD(PolicyConfig, privacy, tos)
RECORD(AdjustmentData, tiers, hasNoAdsPurchased)

RECORD(GameConfigData, clientVersion, isBuiltIn, autoPopups, core, events, boardGameConfigurationValues,
       offersExtraGoldSinceLastPurchase, products, bundles, progressMap, cardFeatures, contentFeatures,
       crownRunProgressRewards, loginStreakBonus, tuning, userInterface, tournaments, wonLeaderboardIds,
       collectables, collectablesLive, notificationRewards, clubProfile, referral,
       filteredMobileAnalyticEvents, defaultLevelsFileName, levelsFileName, myLinkedCognitoId, startGold,
       maxOwnFreeplaysForComeback, country, refillReward, policyConfig, art, payerPredictionConfig,
       idfaConfig, idfaShowInstantly, useDynamicPricing, useDynamicPricingPrices, serverAdjustments,
       lvlDiffCurves, offers, microEvents)

}  // namespace Quorvel
