/*
 * Adds the crown run to the general tournament ranking: the event, the player's state and the
 * cached result come from the overrides here, and the base class decides what to show. Opening the
 * popup enrols a player who is in no run yet. While rows are filled, the first places are also
 * seated on the thrones. On each frame the rows are told whether they are in sight, so that they
 * can set their animation accordingly.
 */
#include "meta/tournaments/PopupCrownRunRanking.h"

#include "backend/AWSCognitoLambda.h"
#include "framework/config/GameConfiguration.h"
#include "meta/players/UserItem.h"
#include "meta/tournaments/CrownRunPopups.h"
#include "meta/tournaments/PopupHallOfFame.h"
#include "meta/tournaments/TournamentMembers.h"
#include "meta/tournaments/TournamentsSetting.h"
#include "player/Lookups.h"
#include "player/UserProgress.h"
#include "presentation/popups/PopupManager.h"

namespace Quorvel {

COMPONENT(ThronePlayer, Component, FIELDS(image_, name_, clubName_, clubBadge_))
COMPONENT(PopupCrownRunRanking, BaseTournamentRanking, FIELDS(thronePlayers_),
          METHODS(CallHallOfFame, CallInfo))

void ThronePlayer::Set(const LeagueUserProfile& profile) {
  // The seat was hidden when the popup was filled and comes back only if a player takes it.
  Object().SetActive(true);
  image_->SetProfile(profile);
  name_->SetText(NameOfPlayer(profile));
  ShowClub(*clubBadge_, *clubName_, profile.clubProfile);
}

// Whoever opens it takes part in the run that is configured.
bool PopupCrownRunRanking::CanBeOpened(const PopupData& popupData, PopupSkipResponse& skipResponse) {
  // Must come before the base check, which turns away a player without a tournament unless he
  // looks at a past result.
  if (!MyTournament().IsModified() && TournamentEvent()) MyTournament().Assign(*TournamentEvent());
  return BaseTournamentRanking::CanBeOpened(popupData, skipResponse);
}

bool PopupCrownRunRanking::IsInTournamentEvent() const { return Lookups::Configuration()->IsInCrownRun(); }
const TournamentData* PopupCrownRunRanking::TournamentEvent() const {
  return Lookups::Configuration()->CrownRun();
}
CurrentTournament& PopupCrownRunRanking::MyTournament() const {
  return Lookups::Progress().Tournaments->CurrentCrownRun;
}
std::shared_ptr<const LeagueRankingResult> PopupCrownRunRanking::CachedRankingResult() const {
  return Lookups::Servers().CachedCrownRunRanking;
}

void PopupCrownRunRanking::Fill(const TournamentRankingData& data) {
  // Hidden before the base fills the rows, since that is when seats are taken. With two ranked
  // players a third seat stays empty instead of showing somebody from the last time.
  for (const auto& throne : thronePlayers_) throne->Object().SetActive(false);
  BaseTournamentRanking::Fill(data);
}

void PopupCrownRunRanking::FillRow(SceneObject& row, const LeagueUserProfile& profile,
                                   const LeagueDefinition& league) {
  const int rank = profile.rank;
  row.Get<CrownRunUserMember>()->SetMemberProfile(profile, rank,
                                                  RewardOfRank(*Lookups::Configuration(), league, rank));
  // The rank is the index of the seat: with three seats, ranks 0 to 2 find one, while 3 and -1 are
  // passed over.
  if (rank >= 0 && rank < std::ssize(thronePlayers_))
    thronePlayers_[static_cast<std::size_t>(rank)]->Set(profile);
}

void PopupCrownRunRanking::OnFrame() {
  // Goes first, because it may build the very rows that are walked through below.
  BaseTournamentRanking::OnFrame();
  constexpr float topMargin = 30, rowMargin = 50;
  const auto show = [](SceneObject& row, bool isSeen) {
    row.Get<CrownRunUserMember>()->SetAnimationState(isSeen);
  };
  for (const auto& [id, row] : leagueMemberItems_) {
    if (row) show(*row, rankingScrollView_->IsItemVisible(*UiRect::Of(*row), topMargin, rowMargin));
  }
  // The pinned row, if there is one, has a visibility test of its own.
  if (SceneObject* pinned = rankingScrollView_->LockedItem())
    show(*pinned, rankingScrollView_->IsLockedObjectActive());
}

void PopupCrownRunRanking::CallHallOfFame() {
  PopupManager::Instance().ShowPopup<PopupHallOfFame>(std::make_shared<PopupHallOfFameData>());
}
void PopupCrownRunRanking::CallInfo() { PopupManager::Instance().ShowPopup<PopupCrownRunRankInfo>(); }

}  // namespace Quorvel
