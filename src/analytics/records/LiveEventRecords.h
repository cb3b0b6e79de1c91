#pragma once

#include "analytics/payload/AnalyticsData.h"
#include "core/types/EventTypes.h"
#include "core/types/Placements.h"
#include "sdk/analytics/records/GameTask.h"

// Records of live events, the sticker album and the garden. Odd spellings of keys stay: they are what the
// collectors know.
namespace Quorvel {

// What all records of a live event tell. Keys of one kind of event are there for that kind alone.
struct AnalyticsQuorvelEventData : AnalyticsData {
  ANALYTICS(std::string, EventType, "eventProgression.eventType")
  ANALYTICS(EventTypes, EventGroup, "eventProgression.eventGroup")
  ANALYTICS(std::string, EventId, "eventProgression.eventId")
  ANALYTICS(std::int32_t, EventNumericId, "eventProgression.numericId")
  ANALYTICS(std::string, EventSubId, "eventProgression.subId")
  ANALYTICS(std::string, ImpressionId, "eventProgression.impressionId")
  ANALYTICS(Placements, Placement, "eventProgression.placement")
  ANALYTICS(std::string, Reason, "eventProgression.reason")
  ANALYTICS(std::int32_t, CurrentStreak, "eventProgression.winStreak.currentStreak")
  ANALYTICS(std::int32_t, PiggyCurrentGoldAmount, "eventProgression.piggy.currenGoldAmount")
  ANALYTICS(std::int32_t, PiggyMinPurchaseGoldAmount, "eventProgression.piggy.minPurchaseGoldAmount")
  ANALYTICS(std::int32_t, PiggyMaxGoldAmount, "eventProgression.piggy.maxGoldAmount")
  ANALYTICS(std::int32_t, BoardGameRolledDicesOnChapter, "eventProgression.boardGame.rolledDicesChapter")
  ANALYTICS(std::int32_t, BoardGameTotalRolledDices, "eventProgression.boardGame.totalRolledDices")
  ANALYTICS(float, BoardGameDaysOfCompletion, "eventProgression.boardGame.daysOfCompletion")
  ANALYTICS(std::int32_t, CollectedPoints, "eventProgression.battlePass.collectedPoints")
  ANALYTICS(std::string, ClaimedRewards, "eventProgression.battlePass.claimedRewards")
  ANALYTICS(std::int32_t, CurrentStep, "eventProgression.battlePass.currentStep")
  ANALYTICS(std::int32_t, TotalPoints, "eventProgression.battlePass.totalPoints")
  ANALYTICS(bool, IsGolden, "eventProgression.battlePass.isGolden")
};

struct AnalyticsQuorvelEventProgressionData : AnalyticsQuorvelEventData {
  ANALYTICS(kl::analytics::event::TaskType, TaskType, "eventProgression.taskType")
  ANALYTICS(kl::analytics::event::GameTaskTimeline, Timeline, "eventProgression.timeline")
};

// The player got the event. No offer is meant, whatever the first keys say.
struct AnalyticsQuorvelEventConfigurationData : AnalyticsQuorvelEventData {
  ANALYTICS(std::int64_t, StartTimestamp, "offer.startTimestamp")
  ANALYTICS(std::int64_t, EndTimestamp, "offer.endTimestamp")
  ANALYTICS(bool, UseLocalTime, "offer.useLocalTime")
  ANALYTICS(std::int64_t, Duration, "offer.duration")
  ANALYTICS(std::int32_t, MaxStreak, "eventProgression.winStreak.maxStreak")
  ANALYTICS(std::int32_t, PiggyStartGoldAmount, "eventProgression.piggy.startGoldAmount")
};

struct AnalyticsCollectablesProgressionData : AnalyticsData {
  ANALYTICS(kl::analytics::event::GameTaskTimeline, Timeline, "collectablesProgression.timeline")
  ANALYTICS(std::int32_t, CollectablesEventId, "collectablesProgression.collectablesEventId")
  ANALYTICS(std::int32_t, CollectablesCompletedSets, "collectablesProgression.collectablesCompletedSets")
  ANALYTICS(std::string, Reason, "collectablesProgression.reason")
};

// A pack of stickers that was opened, one of its stickers, and what that did for a set.
struct AnalyticsCollectablesPackData : AnalyticsData {
  ANALYTICS(std::string, PackType, "pack.type")
  ANALYTICS(std::int32_t, CompletedSets, "pack.completedSets")

  struct AnalyticsStickerData : AnalyticsData {
    ANALYTICS(std::int32_t, Id, "sticker.id")
    ANALYTICS(std::int32_t, SetId, "sticker.setId")
  };
  struct AnalyticsSetProgressionData : AnalyticsData {
    ANALYTICS(std::int32_t, SetId, "set.id")
    ANALYTICS(std::int32_t, UniqueCardsBefore, "set.cardsBefore")
    ANALYTICS(std::int32_t, UniqueCardsAfter, "set.cardsAfter")
    ANALYTICS(float, CompletionPercent, "set.completion")
  };
};

// When the golden garden can be harvested again.
struct AnalyticsGardenData : AnalyticsData {
  ANALYTICS(std::string, timerStart, "eventProgression.garden.start")
  ANALYTICS(std::string, timerEnd, "eventProgression.garden.end")
  ANALYTICS(std::string, timeLeft, "eventProgression.garden.timeLeft")
};

}  // namespace Quorvel
