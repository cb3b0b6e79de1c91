#pragma once

#include "base/Types.h"
#include "core/types/Tournaments.h"
#include "framework/settings/SettingCollections.h"

namespace Quorvel {

class UserProgress;

// A tournament that the player takes part in. Unmodified: he has entered none.
struct CurrentTournament : Setting<> {
  using Setting::Setting;

 private:
  Setting<int> tournamentType_{this, Sync::Yes, "tournamentType", -1};

 public:
  Setting<int> SharedTournamentId{this, Sync::Yes, "sharedTournamentId", -1};  // fetches its leaderboard

 private:
  Setting<int> leagueId_{this, Sync::Yes, "leagueId", -1};

 public:
  Setting<std::string> LeaderboardId{this, Sync::Yes, "leaderboardId"};
  Setting<std::string> RootId{this, Sync::Yes, "rootId"};
  // UTC milliseconds.
  Setting<std::int64_t> StartTimestamp{this, Sync::Yes, "startTimestamp"};
  Setting<std::int64_t> EndTimestamp{this, Sync::Yes, "endTimestamp"};
  Setting<std::int64_t> RecapUntilTimestamp{this, Sync::Yes, "recapUntilTimestamp"};
  Setting<bool> HasParticipated{this, Sync::Yes, "hasParticipated"};  // he has a rank
  Setting<bool> HasBeenRewarded{this, Sync::Yes, "hasBeenRewarded"};
  Setting<bool> IsHidden{this, Sync::Yes, "isHidden"};

  TournamentTypes TournamentType() const { return static_cast<TournamentTypes>(tournamentType_.Value()); }
  void SetTournamentType(TournamentTypes type) { tournamentType_.SetValue(static_cast<int>(type)); }
  int LeagueId() const { return leagueId_.Value(); }
  void SetLeagueId(int league) { leagueId_.SetValue(league); }
  bool IsLeagueIdModified() const { return leagueId_.Value() != -1; }

  // Which one it is. What the player reached stays: TournamentsSetting::AssignTournament begins anew.
  void Assign(const TournamentData& tournament);
  // From now on its last ranking can be seen for a while. Nothing for a tournament of another type.
  void StartRecap(const TournamentData* tournament);
  bool IsRecaping() const;
  DateTime EndDate() const;
};

// The last one of its type that has ended.
struct PastTournament : Setting<> {
  using Setting::Setting;

  Setting<std::int64_t> RecapEndTimestamp{this, Sync::Yes, "recapEndTimestamp"};  // UTC milliseconds
  Setting<std::string> LeaderboardId{this, Sync::Yes, "leaderboardId"};

  std::string RootId() const { return RootIdOf(LeaderboardId.Value()); }
  int TournamentType() const;
};

// What the player entered, won and saw of tournaments and the crown run.
struct TournamentsSetting : Setting<> {
  using Setting::Setting;

  static constexpr int MinCrownRunLevel = 50;  // the crown run draws no easier ones

  // What the player last read in the crown run's ranking when its leader changed; -1 for nothing.
  Setting<int> LastCrownRunRank{this, Sync::Yes, "lastCrownRunRank", -1};
  SettingsDict<Setting<int>> TournamentScores{this, Sync::Yes, "tournamentScores"};  // by score key

 private:
  SettingsDict<PastTournament> pastTournaments_{this, Sync::Yes, "pastTournaments"};

 public:
  // Levels won in the crown run. The names in the save are older than the crown run's.
  Setting<int> CrownRunLevelIndex{this, Sync::Yes, "championLeagueLevelIndex"};
  // The step of the map that was paid last there; -1 before the first.
  Setting<int> LastRewardedCrownRunStep{this, Sync::No, "lastRewardedCrownRunStep", -1};

 private:
  Setting<int> analyticsCrownRunLevelIndex_{this, Sync::Yes, "analyticsChampionsLeagueLevelIndex", -1};

 public:
  Setting<int> LastSeenCrownRunEntryPU{this, Sync::Yes, "lastSeenChampionsLeagueEntryPU", -1};  // its number
  // Root ids of weekly tournaments.
  Setting<std::string> LastSeenTournamentEntryPU{this, Sync::Yes, "lastSeenTournamentEntryPU"};
  Setting<std::string> LastSeenTournamentEndPU{this, Sync::Yes, "lastSeenTournamentEndPU"};
  Setting<bool> LeagueToCrownNameTransitioned{this, Sync::Yes, "leagueToCrownNameChanged"};
  CurrentTournament CurrentWeekly{this, Sync::Yes, "currentWeekly"};
  CurrentTournament CurrentCrownRun{this, Sync::Yes, "currentCrownRun"};

 private:
  Setting<bool> areSettingsTransitioned_{this, Sync::Yes, "areSettingsTransitioned"};

 public:
  // Follows the real one until it was set.
  int AnalyticsCrownRunLevelIndex() const;
  void SetAnalyticsCrownRunLevelIndex(int index) { analyticsCrownRunLevelIndex_.SetValue(index); }

  PastTournament& PastTournaments(TournamentTypes type) { return pastTournaments_[NameOf(type)]; }
  bool CanRecap(const TournamentData& tournament) const;  // its last ranking can still be seen

  // "0_57": under which the points of a tournament are kept.
  static std::string ConvertToTournamentScoreKey(TournamentTypes type, int tournament);
  static std::string ConvertToTournamentScoreKey(const TournamentInfo& info) {
    return ConvertToTournamentScoreKey(info.type, info.tournament);
  }
  int GetTournamentScore(TournamentTypes type, int tournament) const;
  int GetTournamentScore(const TournamentData* tournament) const;
  void AddTournamentScore(const TournamentInfo& info, int score);
  int GetCrownRunScore() const;  // 0 outside the crown run

  static int GetLeaderboardPart(std::string_view leaderboardId, LeaderboardParts part) {
    return ReadLeaderboardPart(leaderboardId, part).value_or(0);
  }

  // The released level that is played as the crown run's level of this index, -1 for the current one. Map,
  // level start and difficulty all ask here, and on every device it is the same.
  int LevelIndexForCurrentCrownRunLevelIndex(int index = -1) const;
  // The crown run begins at its first level, unless the player has entered this one before. On its way into
  // it the map asks before he has seen the entry.
  void ResetCrownRunLevelIndex(bool setCrownSeenEntry);

  void AssignTournament(CurrentTournament& setting, const TournamentData& tournament);
  // After an answer of the configuration, for a running tournament that all may see: who was in it while it
  // was hidden begins anew.
  void ShowTournament(const TournamentData& tournament);

  // Brings over what older versions kept beside this record. Once.
  void TransitionSettings(const UserProgress& progress);
};

}  // namespace Quorvel
