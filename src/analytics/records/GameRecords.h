#pragma once

#include "analytics/payload/AnalyticsData.h"
#include "core/types/InitializationState.h"
#include "core/types/OfferType.h"
#include "sdk/analytics/records/Action.h"
#include "sdk/analytics/records/Identifier.h"
#include "sdk/common/UUID.h"

// Records of levels, goods and the program's own life. Odd spellings of keys stay: they are what the
// collectors know.
namespace Quorvel {

// One for each level that is started. It is fired at the start and, with the keys of the end added, once more
// at the end: then a start event that is delivered late carries those too.
struct AnalyticsLevelData : AnalyticsData {
  ANALYTICS(std::int32_t, Index, "level.index")
  ANALYTICS(std::string, Name, "level.name")
  ANALYTICS(std::string, Id, "level.id")
  ANALYTICS(bool, IsCrownRun, "level.isCrownRun")
  ANALYTICS(std::int32_t, Attempts, "level.attempts")
  ANALYTICS(std::int32_t, Boost, "level.boost")
  ANALYTICS(std::string, StartTimestamp, "level.startTimestamp")
  ANALYTICS(double, EntryFee, "level.entryFee")
  ANALYTICS(double, TargetSpendBase, "level.targetSpendBase")
  ANALYTICS(double, TargetSpendFinal, "level.targetSpendFinal")
  ANALYTICS(double, TargetSpendFinalLevelAdjusted, "level.targetSpendFinalLevelAdjusted")
  ANALYTICS(double, TargetSpendWorldFactor, "level.targetSpendWorldFactor")
  ANALYTICS(double, TargetSpendLapsingFactor, "level.targetSpendLapsingFactor")
  ANALYTICS(double, TargetSpendCurrencyFactor, "level.targetSpendCurrencyFactor")
  ANALYTICS(double, TargetSpendCrownRunRankFactor, "level.targetSpendCrownRunRankFactor")
  ANALYTICS(double, TargetSpendGameDifficultyFactor, "level.targetSpendGameDifficultyFactor")
  ANALYTICS(std::int32_t, TargetSpendGameDifficultyCurveIndex, "level.targetSpendGameDifficultyCurveIndex")
  ANALYTICS(double, TargetSpendGameDifficultyCurveFactor, "level.targetSpendGameDifficultyCurveFactor")
  ANALYTICS(std::string, EndTimestamp, "level.endTimestamp")
  ANALYTICS(std::int32_t, Stars, "level.stars")
  ANALYTICS(std::int32_t, Score, "level.score")
  ANALYTICS(std::int32_t, LuckyDraws, "level.luckyDraws")
  ANALYTICS(double, TotalSpend, "level.totalSpend")
  ANALYTICS(std::int32_t, WinLevelsWithoutLosing, "level.winLevelsWithoutLosing")
  ANALYTICS(std::int32_t, WinHardLevelsWithoutLosing, "level.winHardLevelsWithoutLosing")
  ANALYTICS(bool, MusicEnabled, "setting.music.enabled")
  ANALYTICS(bool, SFXEnabled, "setting.sfx.enabled")
  Kelvora::UUID RoundUUID;  // not sent as a key
};

// The player switched music or effects.
struct AnalyticsAudioData : AnalyticsData {
  ANALYTICS(bool, MusicEnabled, "setting.music.enabled")
  ANALYTICS(bool, SFXEnabled, "setting.sfx.enabled")
};

// A combo whose reward was shown.
struct AnalyticsComboData : AnalyticsData {
  ANALYTICS(std::int32_t, Index, "combo.index")
  ANALYTICS(std::int32_t, Steps, "combo.steps")
  ANALYTICS(std::int32_t, WildcardsUsed, "combo.wildcardsUsed")
  ANALYTICS(std::string, Reward, "combo.reward")
};

// The player rated the game.
struct AnalyticsRatingData : AnalyticsData {
  ANALYTICS(std::int32_t, Stars, "rating.stars")
  ANALYTICS(bool, SentToStore, "rating.sentToStore")
  ANALYTICS(bool, IsLite, "rating.isLite")
};

struct AnalyticsNetworkData : AnalyticsData {
  ANALYTICS(std::string, Status, "network.status")
};

struct AnalyticsFocusData : AnalyticsData {
  ANALYTICS(bool, IsFocused, "focus.isFocused")
};

struct AnalyticsInitialLoadData : PrefixedAnalyticsData {
  AnalyticsInitialLoadData() : PrefixedAnalyticsData("initialLoad") {}
  ANALYTICS(std::string, GameLanguage, "gameLanguage")
  ANALYTICS(bool, LimitAdTracking, "limitAdTracking")
  ANALYTICS(std::int32_t, NumFriendsPlaying, "numFriendsPlaying")
};

// A service reports how far its start has come.
struct AnalyticsInitializationStateData : PrefixedAnalyticsData {
  AnalyticsInitializationStateData() : PrefixedAnalyticsData("initialization") {}
  ANALYTICS(std::string, Object, "object")
  ANALYTICS(InitializationState, State, "state")
  ANALYTICS(std::string, Timestamp, "timestamp")
};

// Any change of the player's goods: a grant, a purchase, a use. The wallet adds keys for the amounts of each
// kind of goods, "itemReceived.goldCredit".
struct AnalyticsItemReceivedData : PrefixedAnalyticsData {
  AnalyticsItemReceivedData() : PrefixedAnalyticsData("itemReceived") {}
  ANALYTICS(std::string, Reason, "reason")
  ANALYTICS(std::string, ReasonGroup, "reasonGroup")
  ANALYTICS(std::string, ProductId, "productId")
  ANALYTICS(std::string, BundleId, "bundleId")
  ANALYTICS(std::string, TransactionId, "transactionId")
  ANALYTICS(std::string, Other, "other")
  ANALYTICS(std::int32_t, UseCountInRound, "useCountInRound")
  ANALYTICS(std::int32_t, GameBoardCards, "game.boardCards")
  ANALYTICS(std::int32_t, GameStockCards, "game.stockCards")
  ANALYTICS(std::int32_t, GameTillNextCombo, "game.tillNextCombo")
  ANALYTICS(bool, IsOfflineRecovery, "isOfflineRecovery")
  ANALYTICS(bool, IsLevelRetry, "isLevelRetry")
  ANALYTICS(std::string, BoardGameEventId, "boardGameEventId")
  ANALYTICS(std::int32_t, CollectablesEventId, "collectablesEventId")
  ANALYTICS(std::int32_t, RecycleProgress, "recycleStars")
  ANALYTICS(std::int32_t, PostRecycle, "postRecycle ")
  ANALYTICS(std::int32_t, ToRecycle, "toRecycle")
  ANALYTICS(std::int32_t, CollectablesSetId, "collectablesSetId")
  ANALYTICS(std::int32_t, CollectablesCompletedSets, "collectablesCompletedSets")
  ANALYTICS(std::int32_t, TournamentType, "tournamentType")
  ANALYTICS(std::int32_t, TournamentId, "tournamentId")
  ANALYTICS(std::string, LeaderboardId, "leaderboardId")
  ANALYTICS(std::int32_t, TournamentRank, "tournamentRank")
  ANALYTICS(std::int32_t, TotalCreditValue, "totalCreditValue")
  ANALYTICS(std::int32_t, TotalDebitValue, "totalDebitValue")
  ANALYTICS(bool, UsedAsContinue, "usedAsContinue")
  ANALYTICS(std::string, PurchaseFlowUUID, "purchaseFlowUUID")
  ANALYTICS(std::string, GiftBoxId, "giftBox.id")
  ANALYTICS(std::string, GiftBoxRecipients, "giftBox.recipients")
  ANALYTICS(std::int32_t, DailyStreakWeekly, "daily.streakWeekly")
  ANALYTICS(std::int32_t, DailyStreakTotal, "daily.streakTotal")
  ANALYTICS(std::int32_t, OfferId, "offer.id")
  ANALYTICS(std::int32_t, OfferVariantId, "offer.variantId")
  ANALYTICS(std::string, OfferImpressionId, "offer.impressionId")
  ANALYTICS(::Quorvel::OfferType, OfferType, "offer.type")
  ANALYTICS(std::int32_t, MEId, "microEvent.id")
  ANALYTICS(std::int32_t, MEVariantId, "microEvent.variantId")
  ANALYTICS(std::string, MEImpressionId, "microEvent.impressionId")
  ANALYTICS(std::int32_t, MEGoalTarget, "microEvent.goalTarget")
  ANALYTICS(std::int32_t, MEGoalRepeat, "microEvent.goalRepeat")
  ANALYTICS(std::int32_t, MEQuestRun, "microEvent.questRun")
  ANALYTICS(std::int32_t, MEGoalCurrent, "microEvent.goalCurrent")
  ANALYTICS(std::int32_t, MEGoalRepeatTarget, "microEvent.goalRepeatTarget")
  ANALYTICS(std::string, MEGoalType, "microEvent.goalType")

  kl::analytics::event::Action Action{};  // not sent as a key

  const std::optional<kl::analytics::event::Identifier>& SenderId() const { return senderId_; }
  void SetSenderId(std::optional<kl::analytics::event::Identifier> value);
  // Of the purchase that paid for the goods; set while the event is handled.
  const std::optional<Kelvora::UUID>& TransactionUUID() const { return transactionUUID_; }
  void SetTransactionUUID(const std::optional<Kelvora::UUID>& value);

 private:
  std::optional<kl::analytics::event::Identifier> senderId_;
  std::optional<Kelvora::UUID> transactionUUID_;
};

}  // namespace Quorvel
