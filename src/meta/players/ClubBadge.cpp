#include "meta/players/ClubBadge.h"

#include "base/Contains.h"
#include "framework/config/GameConfiguration.h"
#include "player/AvatarsProvider.h"
#include "player/Lookups.h"

namespace Quorvel {

COMPONENT(ClubBadge, Component, FIELDS(badgeImage_, laurelWreathGO_))

void ClubBadge::SetBadge(int badgeId) {
  if (const auto avatars = AvatarsProvider::Current()) badgeImage_->SetSprite(avatars->GetClubBadge(badgeId));
}

void ClubBadge::SetClubProfile(const BasicClubProfile& clubProfile, bool canShowLaurelWreath) {
  SetBadge(clubProfile.clubData.clubBadgeId);
  const auto config = Lookups::Configuration();
  const TournamentData* crownRun = config ? config->CrownRun() : nullptr;
  const auto& won = clubProfile.wonLeaderboardIds;
  laurelWreathGO_->SetActive(canShowLaurelWreath && crownRun && Contains(won, crownRun->lastLeaderboardId));
}

}  // namespace Quorvel
