#include "core/types/Tournaments.h"

#include <fmt/format.h>

#include <charconv>

#include "base/Types.h"
#include "core/extension/DateTimeExtension.h"

namespace Quorvel {

ENUM(TournamentTypes, UserWeeklyReachForTheStars, UserCrownRun, UserWeeklyFlowerFestival, ClubWeekly)
ENUM(LeagueType, Wooden, Bronze, Silver, Golden, Platinum)
ENUM(SharedLeagues, UserEOC, UserLeagues)
ENUM(RoyalTitle, None, King, Queen)

RECORD(LeaguesRange, min, max)
RECORD(TournamentInfo, sharedLeague, type, tournament, league, division, sharedTournament, maxLeague)
RECORD(RankData, rank, bundleId, isRewardVisibleInRankings, difficultyFactor)
RECORD(LeagueDefinition, leagueId, playersPerDivision, promotionRanks, relegationRanks, ranks)
RECORD(ScoreInfo, scoreByValue)
RECORD(TournamentData, tournamentInfo, leagueDefinition, scoreInfo, startTimestamp, endTimestamp,
       lastLeaderboardId, recapLeaderboardDurationSeconds, isHidden, minLevel)

std::optional<int> ReadLeaderboardPart(std::string_view leaderboardId, LeaderboardParts part) {
  for (int i = 0; i < static_cast<int>(part); ++i) {
    const std::size_t end = leaderboardId.find('_');
    if (end == std::string_view::npos) return std::nullopt;
    leaderboardId.remove_prefix(end + 1);
  }
  const std::string_view text = leaderboardId.substr(0, leaderboardId.find('_'));
  int number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  return error == std::errc() && end == text.data() + text.size() ? std::optional(number) : std::nullopt;
}

std::string RootIdOf(std::string_view leaderboardId) {
  std::size_t end = 0;
  for (int parts = 0; parts < 3 && end != std::string_view::npos; ++parts)
    end = leaderboardId.find('_', parts == 0 ? 0 : end + 1);
  return std::string(leaderboardId.substr(0, end));
}

bool LeaguesRange::IsInRange(LeagueType x) const {
  return min.value_or(LeagueType::Wooden) <= x && x <= max.value_or(LeagueType::Platinum);
}

std::string TournamentInfo::RootId() const {
  return fmt::format("{}_{}_{}", static_cast<int>(sharedLeague), static_cast<int>(type), tournament);
}

std::string TournamentInfo::LeaderboardId() const {
  return fmt::format("{}_{}_{}", RootId(), league, division);
}

std::optional<TournamentInfo> TournamentInfo::FromLeaderboardId(std::string_view leaderboardId) {
  using enum LeaderboardParts;
  int parts[5];
  for (const LeaderboardParts part : {SharedLeague, Type, Tournament, League, Division}) {
    const auto number = ReadLeaderboardPart(leaderboardId, part);
    if (!number) return std::nullopt;
    parts[static_cast<int>(part)] = *number;
  }
  return TournamentInfo{.sharedLeague = static_cast<SharedLeagues>(parts[0]),
                        .type = static_cast<TournamentTypes>(parts[1]),
                        .tournament = parts[2],
                        .league = parts[3],
                        .division = parts[4]};
}

const RankData* LeagueDefinition::GetRankData(int rank) const {
  const auto found = std::ranges::find_if(ranks, [rank](const RankData& data) {
    return std::ranges::any_of(data.rank, [rank](const Range& range) { return range.IsInRange(rank); });
  });
  return found == ranks.end() ? nullptr : &*found;
}

DateTime TournamentData::StartDate() const {
  const auto date = Extension::ToValidDateTime(startTimestamp);
  return startTimestamp == 0 || !date ? FromTicks(0) : *date;
}

DateTime TournamentData::EndDate() const {
  const auto date = Extension::ToValidDateTime(endTimestamp);
  return endTimestamp == 0 || !date ? FromTicks(MaxTicks) : *date;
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
