#include "backend/records/TournamentRecords.h"

#include "base/Types.h"
#include "framework/config/GameConfiguration.h"
#include "meta/tournaments/TournamentsSetting.h"
#include "player/Lookups.h"
#include "player/UserProgress.h"

namespace Quorvel {

RECORD_OF(LeagueUserProfile, FacebookUserProfile, score, rank, isOwn)
RECORD(LeagueRankingResult, tournamentType, leagueDefinition, topRanks, ownEntry)
RECORD(HallOfFameEntry, profile, royalTitle, entryTimestamp, leaderboardId)
RECORD(TournamentRequest, tournamentId, tournamentGiftRank, tournamentRank, tournamentScore, leaderboardId,
       tournamentType, hallOfFameEntry)

LeagueUserProfile LeagueUserProfile::GetMyLeagueUserProfile() {
  LeagueUserProfile me = GetMyFacebookUserProfile<LeagueUserProfile>();
  me.score = Lookups::Progress().Tournaments->GetCrownRunScore();
  me.isOwn = true;
  return me;
}

LeagueUserProfile LeagueUserProfile::Unranked() {
  LeagueUserProfile nobody;
  nobody.rank = -1;
  return nobody;
}

LeagueUserProfile HallOfFameEntry::GetProfile() const {
  return profile ? *profile : LeagueUserProfile::GetMyLeagueUserProfile();
}

bool HallOfFameEntry::IsMine() const { return GetProfile().IsMine(); }

}  // namespace Quorvel
