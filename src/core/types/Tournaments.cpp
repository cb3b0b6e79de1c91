#include "core/types/Tournaments.h"

#include <fmt/format.h>

#include "base/Types.h"

namespace Quorvel {

ENUM(TournamentTypes, UserWeeklyReachForTheStars, UserCrownRun, UserWeeklyFlowerFestival, ClubWeekly)
ENUM(LeagueType, Wooden, Bronze, Silver, Golden, Platinum)
ENUM(SharedLeagues, UserEOC, UserLeagues)

RECORD(LeaguesRange, min, max)
RECORD(TournamentInfo, sharedLeague, type, tournament, league, division, sharedTournament, maxLeague)
RECORD(RankData, rank, bundleId, isRewardVisibleInRankings, difficultyFactor)
RECORD(LeagueDefinition, leagueId, playersPerDivision, promotionRanks, relegationRanks, ranks)
RECORD(ScoreInfo, scoreByValue)
RECORD(TournamentData, tournamentInfo, leagueDefinition, scoreInfo, startTimestamp, endTimestamp,
       lastLeaderboardId, recapLeaderboardDurationSeconds, isHidden, minLevel)

bool LeaguesRange::IsInRange(LeagueType x) const {
  return min.value_or(LeagueType::Wooden) <= x && x <= max.value_or(LeagueType::Platinum);
}

std::string TournamentInfo::RootId() const {
  return fmt::format("{}_{}_{}", static_cast<int>(sharedLeague), static_cast<int>(type), tournament);
}

int ScoreInfo::GetScoreForValue(int value) const {
  int score = 0, distance = std::numeric_limits<int>::max();
  for (const auto& [key, points] : scoreByValue) {
    if (std::abs(key - value) >= distance) continue;
    distance = std::abs(key - value);
    score = points;
  }
  return score;
}

}  // namespace Quorvel
