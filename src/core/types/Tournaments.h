#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "base/OrderedMap.h"
#include "core/types/Ranges.h"

// Tournaments as the server describes them. The numbers are sent, the names are keys in the configuration.
namespace Quorvel {

enum class TournamentTypes {
  UserWeeklyReachForTheStars,  // chest stars count
  UserCrownRun,
  UserWeeklyFlowerFestival,  // played levels count
  ClubWeekly = 1000
};
enum class LeagueType { Wooden, Bronze, Silver, Golden, Platinum };
enum class SharedLeagues { UserEOC, UserLeagues };

struct LeaguesRange : RangeBase<LeagueType> {
  bool IsInRange(LeagueType x) const;
};

// Which tournament, and the player's place in it.
struct TournamentInfo {
  SharedLeagues sharedLeague{};
  TournamentTypes type{};
  int tournament = 0;  // its number
  int league = 0;      // a LeagueType
  int division = 0;
  int sharedTournament = 0;  // the number under which its leaderboards are fetched
  std::optional<int> maxLeague;

  // "0_1_57": the tournament over all its leagues and divisions.
  std::string RootId() const;
};

struct RankData {
  std::vector<Range> rank;  // counted from 0
  std::string bundleId;
  bool isRewardVisibleInRankings = false;
  double difficultyFactor = 0;  // of crown-run levels for a player of this rank
};

struct LeagueDefinition {
  int leagueId = 0;  // a LeagueType
  int playersPerDivision = 0;
  int promotionRanks = 0;   // so many top ranks move up
  int relegationRanks = 0;  // so many bottom ranks of a full division move down
  std::vector<RankData> ranks;
};

struct ScoreInfo {
  OrderedMap<int, int> scoreByValue;  // its order decides ties

  int GetScoreForValue(int value) const;  // that of the nearest value there is
};

struct TournamentData {
  std::optional<TournamentInfo> tournamentInfo;
  std::optional<LeagueDefinition> leagueDefinition;
  std::optional<ScoreInfo> scoreInfo;
  std::int64_t startTimestamp = 0;  // UTC milliseconds; 0 is not scheduled
  std::int64_t endTimestamp = 0;    // 0 has no end
  std::string lastLeaderboardId;
  int recapLeaderboardDurationSeconds = 0;
  bool isHidden = false;
  int minLevel = 0;  // the first level number that takes part
};

}  // namespace Quorvel
