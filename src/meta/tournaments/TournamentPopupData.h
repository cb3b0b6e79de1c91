#pragma once

#include "backend/records/TournamentRecords.h"
#include "core/types/Bundle.h"
#include "presentation/flow/Busy.h"
#include "presentation/popups/PopupBaseData.h"

// What the popups of tournaments and the crown run show.
namespace Quorvel {

struct TournamentPopupData : PopupBaseData {
  TournamentData tournament;
};

struct TournamentRankingData : PopupBaseData {
  // None: the popup waits for the next one that is fetched.
  std::shared_ptr<const LeagueRankingResult> leagueRanking;
  bool isPastResult = false;  // of the tournament before this one
  std::string rootId;
};

// The wallet holds the bundle already: the popup only shows it.
struct PopupTournamentEndData : PopupBaseData {
  TournamentRequest endData;
  Bundle bundle;
  std::shared_ptr<Busy> held;  // no counter tells it before the player takes it
};
struct PopupTournamentEndPromotionData : PopupTournamentEndData {
  bool showCongratulations = false;
};

struct LeagueChangeData : PopupBaseData {
  LeagueType lastLeague{}, newLeague{};
  TournamentTypes tournament{};
};

struct LeaderChangeData : PopupBaseData {
  LeagueUserProfile oldLeader, newLeader;
};

struct PopupHallOfFameData : PopupBaseData {
  TournamentRequest crownEndData;
  bool showTitleChoice = false;  // the player has won, and says how he wants to be called
};

}  // namespace Quorvel
