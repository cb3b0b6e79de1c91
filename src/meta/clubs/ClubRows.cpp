/*
 * Fills the rows that show a club in lists, rankings and headings. Each SetClubProfile starts with
 * ClubRow::Show, which keeps a copy of the profile; the info popup, the join button and the level
 * check read that copy later. A row to join also listens for sent requests, so it locks itself
 * once one for its club is announced.
 */
#include "meta/clubs/ClubRows.h"

#include "base/Clock.h"
#include "core/extension/Extensions.h"
#include "core/extension/StringExtensions.h"
#include "core/services/Localization.h"
#include "meta/clubs/ClubCalls.h"
#include "meta/clubs/ClubSettings.h"
#include "meta/clubs/popups/PopupClubInfo.h"
#include "meta/players/UserItem.h"
#include "player/Lookups.h"
#include "player/UserProgress.h"
#include "player/UserSettings.h"
#include "presentation/popups/PopupManager.h"

namespace Quorvel {

COMPONENT(ClubRow, Component, FIELDS(clubBadge_, nameText_, (membersText_, MayBeUnbound)),
          METHODS(OnInfoButtonPressed))
COMPONENT(JoinClubItem, ClubRow, FIELDS(donationsText_, requiredLevelText_, joinButton_, infoButton_))
COMPONENT(ClubItem, ClubRow, FIELDS(medals_, rankImage_, rankText_, scoreText_, backgroundGO_))
COMPONENT(ClubInfoItem, ClubRow, FIELDS(lineText_, (infoButton_, MayBeUnbound)))

std::string WithTerm(const char* term, const std::string& value) {
  return fmt::format("{}: {}", Translate(term), value);
}
std::string WithTerm(const char* term, int value) { return WithTerm(term, fmt::format("{}", value)); }
std::string JoinText(const ClubData& club) {
  return Translate(club.clubIsPublic ? "club_join" : "club_request");
}

void ClubRow::Show(const BasicClubProfile& clubProfile) {
  clubProfile_ = clubProfile;
  clubBadge_->SetClubProfile(clubProfile, true);
  nameText_->SetText(clubProfile.clubData.clubName);
  if (membersText_)
    membersText_->SetText(fmt::format("{}/{}", clubProfile.clubMembersCount, clubProfile.clubMaxMembers));
}

void ClubRow::OnInfoButtonPressed() {
  auto data = std::make_shared<ClubInfoPopupData>();
  data->clubProfile = clubProfile_;
  PopupManager::Instance().ShowPopup<PopupClubInfo>(data);
}

// --- to join

void JoinClubItem::OnWake() {
  // The row may be gone when the answer comes; the list still wants to hear.
  joinButton_->SetYieldListener([this] {
    if (JoinPressed) JoinPressed();
    return TryToJoinClub(clubProfile_, JoinProcessEnded);
  });
  // The event names a club and can concern another row, so the ids are compared. The flag is set
  // first because SetCanJoinClub reads it.
  joinRequestSent_ = Lookups::Club().JoinRequestSent.Subscribe([this](const std::string& clubId) {
    if (clubId != clubProfile_.clubId) return;
    isAsked_ = true;
    SetCanJoinClub(false);
  });
}

void JoinClubItem::SetClubProfile(const BasicClubProfile& clubProfile) {
  Show(clubProfile);
  donationsText_->SetText(WithTerm("pu_club_info_helps", clubProfile.clubWeeklyDonations));
  requiredLevelText_->SetText(
      WithTerm("club_update_level_required", clubProfile.clubData.clubMinLevelIndex + 1));
  joinButton_->SetText(JoinText(clubProfile.clubData));
  // A row may be filled again with another club, so the old request is forgotten before
  // SetCanJoinClub reads the flag.
  isAsked_ = false;
  SetCanJoinClub(true);
}

// Passing true doesn't reopen a row whose club was asked. The info button follows that alone,
// while joining also needs access, the level and a player without a club: for clubMinLevelIndex 9,
// shown as level 10, a player at index 8 can look but not join.
void JoinClubItem::SetCanJoinClub(bool canJoinClub) {
  const ClubSettings& club = Lookups::Club();
  canJoinClub &= !isAsked_;
  joinButton_->CanBeUnlockedAfterYield = !isAsked_;
  infoButton_->SetInteractable(canJoinClub);
  joinButton_->SetInteractable(canJoinClub && !club.IsInClub() && club.HasClubsAccess() &&
                               Lookups::Progress().LevelIndex() >= clubProfile_.clubData.clubMinLevelIndex);
}

// --- ranked

void ClubItem::SetClubProfile(const BasicClubProfile& clubProfile, int rankIndex) {
  Show(clubProfile);
  const auto place = static_cast<std::size_t>(std::max(0, rankIndex));
  // With three medals, index 2 takes the last sprite, and index 3 hides the image and leaves just
  // the number 4.
  rankImage_->Object().SetActive(place < medals_.size());
  if (place < medals_.size()) rankImage_->SetSprite(medals_[place]);
  rankText_->SetText(fmt::format("{}", rankIndex + 1));
  scoreText_->SetText(Extension::AsGoldString(clubProfile.clubScore));
  backgroundGO_->SetActive(clubProfile.IsMine());
}

// --- as a head

bool ClubInfoItem::IsOnline(const ClubMemberProfile& member) {
  constexpr std::int64_t lately = 5 * 60'000;
  // The times are in milliseconds, so the span is 300,000. The player himself counts as online
  // however old his record is.
  return Clock::UtcNow() - member.lastUpdateAt < lately || member.IsMine();
}

void ClubInfoItem::SetClubProfile(const BasicClubProfile& clubProfile, Line line, bool showInfoButton) {
  Show(clubProfile);
  if (infoButton_) infoButton_->SetActive(showInfoButton);
  PlaceName(*nameText_, line != Line::None);
  // Line::Online leaves the text empty here; the overload for a public profile, which has the
  // members, fills it in afterwards.
  lineText_->SetText(
      line == Line::Score ? WithTerm("club_score", Extension::AsGoldString(clubProfile.clubScore)) : "");
}

void ClubInfoItem::SetClubProfile(const PublicClubProfile& clubProfile, Line line, bool showInfoButton) {
  // The cast picks the basic overload; without it this method would call itself without end.
  SetClubProfile(static_cast<const BasicClubProfile&>(clubProfile), line, showInfoButton);
  if (line != Line::Online) return;
  const auto online = std::ranges::count_if(clubProfile.clubMembers, IsOnline);
  lineText_->SetText(Extension::FormatWith(Translate("club_online"), online, clubProfile.clubMaxMembers));
}

}  // namespace Quorvel
