#include "meta/players/ClubBadge.h"

#include "framework/config/GameConfiguration.h"
#include "player/AvatarsProvider.h"
#include "player/FeatureGates.h"

namespace Quorvel {

COMPONENT(ClubBadge, Component, FIELDS(badgeImage_, laurelWreathGO_))

void ClubBadge::SetBadge(int badgeId) {
  if (const auto avatars = AvatarsProvider::Current()) badgeImage_->SetSprite(avatars->GetClubBadge(badgeId));
}

void ClubBadge::SetClubProfile(const BasicClubProfile& clubProfile, bool canShowLaurelWreath) {
  SetBadge(clubProfile.clubData.clubBadgeId);
  const FeatureGates* player = Service<FeatureGates>::Get();
  const GameConfigurationWrapper* config = player ? player->Configuration() : nullptr;
  const TournamentData* crownRun = config ? config->CrownRun() : nullptr;
  const auto& won = clubProfile.wonLeaderboardIds;
  laurelWreathGO_->SetActive(canShowLaurelWreath && crownRun &&
                             std::ranges::find(won, crownRun->lastLeaderboardId) != won.end());
}

}  // namespace Quorvel
