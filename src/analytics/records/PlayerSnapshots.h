#pragma once

#include "analytics/payload/AnalyticsData.h"
#include "core/types/Tracking.h"

// What every event tells about the player, taken when it is fired. Odd spellings of keys stay: they are what
// the collectors know.
namespace Quorvel {

struct AnalyticsCoreData : AnalyticsData {
  ANALYTICS(bool, FailedToFill, "core.failedToFill")
  ANALYTICS(std::string, ExceptionMessage, "core.exceptionMessage")
};

// Tournaments add keys below "player.progress.<league>", live events below "player.progress.events.<kind>".
struct AnalyticsPlayerProgressData : AnalyticsCoreData {
  ANALYTICS(std::int32_t, WorldIndex, "player.progress.worldIndex")
  ANALYTICS(std::int32_t, LevelIndex, "player.progress.levelIndex")
  ANALYTICS(std::int32_t, LevellessIndex, "player.progress.levellessIndex")
  ANALYTICS(std::int32_t, LevellessWorldStars, "player.progress.levellessWorldStars")
  ANALYTICS(std::int32_t, LevellessTotalComboStars, "player.progress.levellessTotalComboStars")
  ANALYTICS(std::int32_t, LevellessPathIndex, "player.progress.levellessPathIndex")
  ANALYTICS(std::int32_t, CrownRunLevelIndex, "player.progress.crownRunLevelIndex")
  ANALYTICS(std::int32_t, CrownRunId, "player.progress.crownRunId")
  ANALYTICS(std::int32_t, CrownRunRank, "player.progress.crownRunRank")
};

// Each good adds how many there are, and what they are worth: "player.inventory.undo" and ".undoValue".
struct AnalyticsPlayerInventoryData : AnalyticsCoreData {
  ANALYTICS(std::int32_t, TotalValue, "player.inventory.totalValue")  // in gold
  ANALYTICS(double, DollarValue, "player.inventory.dollarValue")      // of one gold
  ANALYTICS(double, DollarInGoldValue, "player.inventory.dollarInGoldValue")
};

struct AnalyticsPlayerOtherData : AnalyticsCoreData {
  ANALYTICS(TrackingStatus, IdfaState, "player.other.idfaState")
  ANALYTICS(std::string, AdvertizingId, "player.other.advertizingId")
  ANALYTICS(std::string, FacebookId, "player.other.facebookId")
  ANALYTICS(std::string, ClubId, "player.other.clubId")
  ANALYTICS(std::string, SocialId, "player.other.socialId")
  ANALYTICS(std::string, LinkedCognitoId, "player.other.linkedCognitoId")
  ANALYTICS(std::string, DeviceInfo, "player.other.deviceInfo")
  ANALYTICS(std::string, CurrentTimezone, "player.other.currentTimezone")
  ANALYTICS(std::string, LocalTimestamp, "player.other.localTimestamp")
  ANALYTICS(std::string, Store, "player.other.store")
  ANALYTICS(std::string, GitShaHash, "player.other.gitShaHash")
  ANALYTICS(std::int32_t, MaxBoughtTier, "player.other.maxBoughtTier")
  ANALYTICS(std::string, Experiments, "player.other.experiments")
  ANALYTICS(double, PayerPredictionClientPercentile, "player.other.payerPredictionClientPercentile")
  ANALYTICS(std::int32_t, TotalTier, "player.other.totalTier")
  ANALYTICS(std::int32_t, LastTier, "player.other.lastTier")
  ANALYTICS(std::int32_t, CurrentTier, "player.other.currentTier")
  ANALYTICS(double, AvgTier3, "player.other.avgTier3")
  ANALYTICS(double, AvgTier5, "player.other.avgTier5")
  ANALYTICS(double, AvgTier10, "player.other.avgTier10")
  ANALYTICS(double, Age, "player.other.age")  // of the account, in days
  ANALYTICS(double, DaysSinceLastPurchase, "player.other.daysSinceLastPurchase")
  ANALYTICS(double, TotalPaymentCount, "player.other.totalPaymentCount")
  ANALYTICS(std::string, LastBoughtBundleId, "player.other.lastBougthBundleId")
  ANALYTICS(std::string, LastBoughtPiggyId, "player.other.lastBoughtPiggyId")
  ANALYTICS(std::string, LastBoughtPiggyBundleId, "player.other.lastBoughtPiggyBundleId")
  ANALYTICS(std::int32_t, FillsSinceLastPurchasePiggy, "player.other.fillsSinceLastPurchasePiggy")
  ANALYTICS(std::int32_t, Trophies, "player.other.trophies")
  ANALYTICS(std::int32_t, WeeklyLevels, "player.other.weeklyLevels")
  ANALYTICS(std::int32_t, WeeklyTrophies, "player.other.weeklyTrophies")
  ANALYTICS(std::int32_t, WeeklyDonations, "player.other.weeklyDonations")
  ANALYTICS(double, DaysSinceLastAlbumOpen, "player.other.daysSinceLastAlbumOpen")
};

// Take them, from the game as it stands. None changes anything, and none throws: what can't be read is left
// out, and the record says so.
namespace PlayerSnapshots {
std::shared_ptr<const AnalyticsPlayerInventoryData> Inventory();
std::shared_ptr<const AnalyticsPlayerProgressData> Progress();
std::shared_ptr<const AnalyticsPlayerOtherData> Other();
}  // namespace PlayerSnapshots

}  // namespace Quorvel
