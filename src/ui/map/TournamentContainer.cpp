#include "ui/map/TournamentContainer.h"

#include "framework/config/GameConfiguration.h"
#include "player/Lookups.h"
#include "ui/map/RankFace.h"

namespace Quorvel {

COMPONENT(TournamentContainer, BaseImpactContainer,
          FIELDS(tournamentButton_, leagueIcon_, rank_, visualProgress_))

// The points of a level have flown there already, and the way asks for the new rank.
Routine TournamentContainer::Run(std::shared_ptr<const LevelEndgame> result, TapGate& taps) {
  const bool hasPoints =
      Object().IsActive() && Lookups::Configuration()->IsInTournament(false) && result->TournamentScore != 0;
  if (!hasPoints) co_yield FeatureContainer::Run(result, taps);
}

void TournamentContainer::Fill(const TournamentOnMap& tournament) {
  LoadIcon(tournament.LeagueIcon, leagueIcon_);
  rank_->Show(tournament.Rank, tournament.End);
}

}  // namespace Quorvel
