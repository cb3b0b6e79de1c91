#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/OrderedMap.h"
#include "core/DateTime.h"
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
enum class RoyalTitle { None, King, Queen };  // that a winner of the crown run chose

// What a leaderboard id names at each of its places: "0_1_57_2_14" is division 14 of league 2.
enum class LeaderboardParts { SharedLeague, Type, Tournament, League, Division };
// None when the id has no such part, or no number there.
std::optional<int> ReadLeaderboardPart(std::string_view leaderboardId, LeaderboardParts part);
// "0_1_57" of "0_1_57_2_14".
std::string RootIdOf(std::string_view leaderboardId);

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

  // None for a text that isn't one.
  static std::optional<TournamentInfo> FromLeaderboardId(std::string_view leaderboardId);

  // "0_1_57": the tournament over all its leagues and divisions.
  std::string RootId() const;
  std::string LeaderboardId() const;  // of the player's division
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

  const RankData* GetRankData(int rank) const;  // none for a rank that brings nothing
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

  DateTime StartDate() const;  // the first moment there is while nothing is scheduled
  DateTime EndDate() const;    // the last one without an end
};

}  // namespace Quorvel
