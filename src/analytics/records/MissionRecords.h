#pragma once

#include "analytics/payload/AnalyticsData.h"

namespace Quorvel {

// What one level added to the daily missions.
struct AnalyticsMissionStatsLevelData : AnalyticsData {
  ANALYTICS(bool, IsWon, "missionLevel.isWon")
  ANALYTICS(std::int32_t, Undo, "missionLevel.undo")
  ANALYTICS(std::int32_t, Wildcards, "missionLevel.wildcards")
  ANALYTICS(std::int32_t, Plus5Cards, "missionLevel.plus5cards")
  ANALYTICS(std::int32_t, ComboTotal, "missionLevel.comboTotal")
  ANALYTICS(std::int32_t, ComboGold, "missionLevel.comboGold")
  ANALYTICS(std::int32_t, ComboCard, "missionLevel.comboCard")
  ANALYTICS(std::int32_t, ComboWildcard, "missionLevel.comboWildcard")
  ANALYTICS(std::int32_t, ComboStar, "missionLevel.comboStar")
  ANALYTICS(std::int32_t, CardMatchedTotal, "missionLevel.cardMatchedTotal")
  ANALYTICS(std::int32_t, CardMatchedUnspecified, "missionLevel.cardMatchedUnspecified")
  ANALYTICS(std::int32_t, CardMatchedClubs, "missionLevel.cardMatchedClubs")
  ANALYTICS(std::int32_t, CardMatchedSpades, "missionLevel.cardMatchedSpades")
  ANALYTICS(std::int32_t, CardMatchedHearts, "missionLevel.cardMatchedHearts")
  ANALYTICS(std::int32_t, CardMatchedDiamond, "missionLevel.cardMatchedDiamond")
  ANALYTICS(std::int32_t, EarnedCoins, "missionLevel.earnedCoins")
  ANALYTICS(std::int32_t, EarnedStars, "missionLevel.earnedStars")
  ANALYTICS(std::int32_t, CardsleftOnStock, "missionLevel.cardsleftOnStock")
  ANALYTICS(std::string, ResetTime, "missionLevel.resettime")  // the time left until they begin anew
};

// The missions of the day that ends. Progress is a fraction, 1 when done. Without open rewards only the first
// two keys are there.
struct AnalyticsDailyMissionsStatData : AnalyticsData {
  ANALYTICS(bool, AllCompleted, "dailyMission.allCompleted")
  ANALYTICS(std::int32_t, MissionChanges, "dailyMission.manualChanges")
  ANALYTICS(std::int32_t, CurrentCompletedCount, "dailyMission.currentCompleteCount")
  ANALYTICS(std::int32_t, CurrentTarget, "dailyMission.currentTarget")
  ANALYTICS(std::string, MissionType1, "dailyMission.type1")
  ANALYTICS(std::string, MissionType2, "dailyMission.type2")
  ANALYTICS(std::string, MissionType3, "dailyMission.type3")
  ANALYTICS(float, CompletionPercent1, "dailyMission.completion1")
  ANALYTICS(float, CompletionPercent2, "dailyMission.completion2")
  ANALYTICS(float, CompletionPercent3, "dailyMission.completion3")
  ANALYTICS(std::string, ResetTime, "missionLevel.resettime")
};

// A mission was given, changed or completed. It is merged in under "missionAction.mission", the one that it
// replaces under "missionAction.oldMission".
struct AnalyticsMissionActionData : AnalyticsData {
  enum class MissionAction { Created, Completed, Changed };
  ANALYTICS(std::string, ActionType, "missionAction.type")
  ANALYTICS(std::int32_t, MissionCompletionIndex, "set.completionIndex")

  struct AnalyticsMissionData : AnalyticsData {
    ANALYTICS(bool, IsGoldOne, "mission.isGold")
    ANALYTICS(std::string, MissionType, "mission.type")
    ANALYTICS(std::string, MissionTarget, "mission.target")
    ANALYTICS(std::string, ResetTime, "missionLevel.resettime")
  };
};

}  // namespace Quorvel
