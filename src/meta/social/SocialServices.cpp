/*
 * Creates the club news and the two rankings on the map when the component wakes, and owns them as
 * long as it lives.
 */
#include "meta/social/SocialServices.h"

#include "meta/social/clubs/ClubsOnMap.h"
#include "meta/social/tournaments/RankingsOnMap.h"

namespace Quorvel {

COMPONENT(SocialServices, Component)

SocialServices::~SocialServices() = default;

void SocialServices::OnWake() {
  clubs_ = std::make_unique<ClubNewsOnMap>();
  tournament_ = std::make_unique<TournamentRankingOnMap>();
  crownRun_ = std::make_unique<CrownRunRankingOnMap>();
}

}  // namespace Quorvel
