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

}  // namespace Quorvel
