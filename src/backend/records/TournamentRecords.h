#pragma once

#include "player/Profiles.h"

// What the servers say of tournaments and of those who take part.
namespace Quorvel {

struct LeagueUserProfile : FacebookUserProfile {
  int score = 0;
  int rank = 0;  // from 0; below that he has none
  bool isOwn = false;

  // The player himself, with his points of the crown run.
  static LeagueUserProfile GetMyLeagueUserProfile();
  static LeagueUserProfile Unranked();
};

struct LeagueRankingResult {
  TournamentTypes tournamentType{};
  LeagueDefinition leagueDefinition;
  std::vector<LeagueUserProfile> topRanks;
  LeagueUserProfile ownEntry = LeagueUserProfile::Unranked();  // the servers may leave it out

  int SharedId = 0;  // by whoever asked: the number under which the ranking was fetched
};

// The winner of a crown run.
struct HallOfFameEntry {
  std::optional<LeagueUserProfile> profile;
  RoyalTitle royalTitle{};
  std::int64_t entryTimestamp = 0;  // UTC milliseconds
  std::string leaderboardId;

  LeagueUserProfile GetProfile() const;  // without one it is the player
  std::string GetId() const { return leaderboardId; }
  bool IsMine() const;
};

// How a tournament ended for the player, as the inbox brings it with its reward.
struct TournamentRequest {
  int tournamentId = 0;
  int tournamentGiftRank = -1;
  int tournamentRank = -1;  // from 0
  int tournamentScore = -1;
  std::string leaderboardId;
  TournamentTypes tournamentType{};
  std::optional<HallOfFameEntry> hallOfFameEntry;  // of the crown run's winner

  int LastLeagueId() const {
    return ReadLeaderboardPart(leaderboardId, LeaderboardParts::League).value_or(0);
  }
  std::string RootId() const { return RootIdOf(leaderboardId); }
};

}  // namespace Quorvel
