#pragma once

#include "backend/local/LocalWorld.h"
#include "backend/records/TournamentRecords.h"

namespace Quorvel {

struct LocalPlayer;

// What became of the player in tournaments. His points come with his progress, those of all others from the
// clock.
struct LocalTournamentState {
  // An end that he hasn't heard of.
  struct Result {
    std::string leaderboardId, bundleId;
    int rank = 0, score = 0;
  };
  int league = 0, leagueBefore = 0;  // this week and the one before
  int week = 0, run = 0;             // that go on; everything before is settled
  std::vector<Result> results;
  std::vector<std::string> won;                // crown runs
  OrderedMap<std::string, RoyalTitle> titles;  // that he chose as their winner
};

// One weekly tournament after the other, the two kinds in turn, and a crown run every two weeks.
class LocalTournaments {
 public:
  static constexpr int WeeksOfRun = 2;

  LocalTournaments(const Json& parameters, const LocalPlayer& player);

  LocalTournamentState State;
  void Save();

  // With the times of now, for the configuration.
  void Schedule(Json& gameConfiguration) const;
  int OwnScore(TournamentTypes type, int number) const;
  LeagueRankingResult Ranking(TournamentTypes type, int number, int league) const;
  HallOfFameEntry WinnerOf(int run) const;  // once it is over
  std::vector<HallOfFameEntry> HallOfFame() const;
  void AddResults(Json& inbox) const;

  static int RunOf(std::int64_t time) { return LocalWorld::WeekOf(time) / WeeksOfRun; }
  static std::string IdOfRun(int run);  // of its leaderboard, which has all players

  int Week() const { return State.week; }
  int Run() const { return State.run; }
  int LeagueIn(int week) const { return week < State.week ? State.leagueBefore : State.league; }
  static TournamentTypes TypeOf(int week) {
    return week % 2 == 0 ? TournamentTypes::UserWeeklyReachForTheStars
                         : TournamentTypes::UserWeeklyFlowerFestival;
  }

 private:
  struct Span {
    std::int64_t Start, End;
  };
  static Span TimeOf(TournamentTypes type, int number);
  static LeagueDefinition DefinitionOf(TournamentTypes type);
  const Json& OwnScores() const;  // by score key
  bool HasTakenPart() const;      // in any, ever
  TournamentInfo InfoOf(TournamentTypes type, int number) const;
  void Settle();
  std::optional<int> End(TournamentTypes type, int number);  // the rank that he reached

  const LocalPlayer& player_;
  const std::int64_t now_;
  const int playerLevelIndex_;
};

}  // namespace Quorvel
