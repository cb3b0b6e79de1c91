#pragma once

#include "sdk/analytics/records/GameTask.h"
#include "sdk/analytics/records/Record.h"
#include "sdk/analytics/records/Shared.h"

// Levels and everything else that is played.
namespace kl::analytics::event {

CHOICES(ResultType, Win, Lose, Quit, Close, Draw)
CHOICES(PerformanceMetric, FrameRate, LoadingTime)
FULL_EVENT(RoundStart, 1247, (UUID, roundUUID), (Maybe<PlayerState>, playerState))
NESTED(MoveDetail, (std::int32_t, moveNum), (Dictionary<std::string>, customMoveData))
NESTED(StockPile, (std::int32_t, initial), (std::int32_t, used), (std::int32_t, gained),
       (std::int32_t, remaining))
FULL_EVENT(RoundEnd, 1246, (std::int32_t, roundDurationMs), (Maybe<std::int32_t>, appBackgroundedCount),
           (std::int32_t, attemptAtLevel), (std::int32_t, roundInSession), (ResultType, resultType),
           (StockPile, moves), (UUID, roundUUID), (UUID, preBalanceUUID), (Maybe<std::int32_t>, score),
           (Maybe<std::int32_t>, starsWon), (Maybe<std::int32_t>, streakRank), (Maybe<std::string>, eventId),
           (Maybe<std::string>, subEventId), (Maybe<std::string>, levelSeedData),
           (Given<List<MoveDetail>>, moveByMoveData), (Maybe<bool>, hasWonPreviously),
           (Maybe<PlayerState>, playerState))
FULL_EVENT(GameProgress, 1231, (TaskType, taskType), (Maybe<std::string>, taskId),
           (Maybe<GameTaskTimeline>, timeline), (Maybe<PlayerState>, playerState),
           (Maybe<UUID>, preBalanceUUID))
FULL_EVENT(GameTutorial, 1233, (Maybe<bool>, wasSkipped), (std::string, stepId),
           (Maybe<std::int32_t>, stepNum), (Maybe<std::string>, ftueVersion))
FULL_EVENT(GameInteraction, 1228, (std::string, interactionType), (std::string, featureId),
           (Maybe<PlayerState>, playerState), (Maybe<std::string>, subFeatureId),
           (Maybe<std::string>, description))
FULL_EVENT(GameCustom, 1227, (std::string, eventName))
FULL_EVENT(GameLogin, 1229, (std::string, loginId))
FULL_EVENT(GameRate, 1232, (std::int32_t, rating), (Maybe<std::string>, triggerReason),
           (Maybe<bool>, sentToAppStore))
FULL_EVENT(GameLowPerformance, 1230, (PerformanceMetric, issueMetric), (std::int32_t, expectedValue),
           (std::int32_t, actualValue), (Maybe<PlayerState>, playerState), (Maybe<std::string>, description))

}  // namespace kl::analytics::event
