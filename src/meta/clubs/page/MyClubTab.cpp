/*
 * Shows the player's club as one of two lists, its members or its join requests. Opening the tab
 * or turning the toggle draws at once from the known profile and then asks for a newer one, while
 * the club's change event redraws a tab that is on view. RebuildView tests that there is a club
 * and chooses the list; ShowMembers and ShowInviteRequests rely on that test and must not be
 * called without it.
 */
#include "meta/clubs/page/MyClubTab.h"

#include "core/services/Localization.h"
#include "meta/clubs/ClubCalls.h"
#include "meta/clubs/ClubRows.h"
#include "meta/clubs/ClubSettings.h"
#include "meta/clubs/page/MemberRows.h"
#include "player/Lookups.h"

namespace Quorvel {

COMPONENT(MyClubTab, Tab,
          FIELDS(myClubItem_, myClubScrollView_, joinRequestsScrollView_, clubMemberItemTemplate_,
                 inviteRequestItemTemplate_, showInviteRequestsToggle_, joinRequestsIndicator_, sortByButton_,
                 sortByText_, loadingSpinner_, noJoinRequestsGO_),
          METHODS(OnSortByButtonClicked))

namespace {

// Filters a copy, so the shared profile keeps the requests that have been dealt with. The highest
// level comes first, then trophies, then stars; equal players stay in the club's order.
std::vector<ClubInviteRequest> PendingInviteRequests(const PrivateClubProfile& club) {
  std::vector<ClubInviteRequest> pending = club.inviteRequests;
  std::erase_if(pending,
                [](const auto& request) { return request.state != ClubInviteRequestState::pending; });
  std::ranges::stable_sort(pending, std::ranges::greater(), [](const ClubInviteRequest& request) {
    const FacebookUserProfile& player = request.userProfile;
    return std::tuple(player.levelIndex, player.trophies, player.stars);
  });
  return pending;
}

}  // namespace

void MyClubTab::OnWake() {
  showInviteRequestsToggle_->Changed.SubscribeForever([this](bool isOn) {
    SetView(isOn);
    RebuildView();
    GetUpdatedClubProfile();
  });
  clubChanged_ = Lookups::Club().ClubInfoUpdated.Subscribe([this] {
    if (Object().IsActive()) RebuildView();
  });
}

void MyClubTab::Show() {
  // Each visit begins with the members and no tools open, but the chosen sort order is kept.
  adminOf_.clear();
  SetView(false);
  RebuildView();
  GetUpdatedClubProfile();
}

void MyClubTab::SetView(bool showInviteRequests) {
  showInviteRequestsToggle_->SetOnQuietly(showInviteRequests);
  myClubScrollView_->Object().SetActive(!showInviteRequests);
  sortByButton_->Object().SetActive(!showInviteRequests);
  joinRequestsScrollView_->Object().SetActive(showInviteRequests);
}

void MyClubTab::GetUpdatedClubProfile() {
  // The exchange returns the old value, so a call during a running request ends here. The callback
  // clears the flag whatever the result; otherwise no later refresh could be sent.
  if (std::exchange(waitingForLambdaAnswer_, true)) return;
  RefreshOwnClub(WhileAlive(*this, [this](bool) {
    waitingForLambdaAnswer_ = false;
    loadingSpinner_->SetActive(false);
  }));
}

void MyClubTab::RebuildView() {
  const auto club = Lookups::Club().ClubProfile();
  loadingSpinner_->SetActive(!club);
  if (!club) return;
  myClubItem_->SetClubProfile(*club, ClubInfoItem::Line::Score, true);
  sortByText_->SetText(Translate(MemberOrders()[currentSelectedSortOption_].Term));

  const bool canSeeRequests = IsLeading(Lookups::Club().GetMyUserRole());
  // The player may have lost his role while he looked at requests. The toggle is hidden next, so
  // he could not get back to the members by himself.
  if (!canSeeRequests && showInviteRequestsToggle_->IsOn()) SetView(false);
  showInviteRequestsToggle_->Object().SetActive(canSeeRequests);
  // Counted with the same filter that fills the list, so the number and the rows agree.
  const int waiting = canSeeRequests ? static_cast<int>(PendingInviteRequests(*club).size()) : 0;
  if (joinRequestsIndicator_->CurrentAmount() != waiting) joinRequestsIndicator_->SetAmount(waiting);
  // Read only now, since the step above may have switched the toggle.
  const bool showsRequests = showInviteRequestsToggle_->IsOn();
  noJoinRequestsGO_->SetActive(showsRequests && waiting == 0);
  if (showsRequests) {
    ShowInviteRequests();
  } else {
    ShowMembers();
  }
}

void MyClubTab::ShowMembers() {
  // A copy, as the own entry is replaced and the list sorted without touching the shared profile.
  std::vector<ClubMemberProfile> members = Lookups::Club().ClubProfile()->clubMembers;
  for (ClubMemberProfile& member : members) {
    // Replaced before the sorting, so that the player's place fits the figures his row shows.
    if (member.IsMine()) member = ClubMemberProfile::GetMyClubMemberProfile();
  }
  const MemberOrder& order = MemberOrders()[currentSelectedSortOption_];
  Sort(members, order);
  myClubScrollView_->GenerateItems(
      members, members_, clubMemberItemTemplate_,
      [&](SceneObject& row, const ClubMemberProfile& member, int index) {
        auto& item = *row.Get<ClubMemberItem>();
        item.AdminButtonSelected =
            WhileAlive(*this, [this](const std::string& userId) { OnAdminButtonSelected(userId); });
        item.SetMemberProfile(member, index, order);
        // A rebuild fills the rows anew, so the open tools are found again by the member's id.
        item.DoShowAdminPanel(member.userId == adminOf_);
      },
      true);
}

void MyClubTab::ShowInviteRequests() {
  joinRequestsScrollView_->GenerateItems(
      PendingInviteRequests(*Lookups::Club().ClubProfile()), requests_, inviteRequestItemTemplate_,
      [](SceneObject& row, const ClubInviteRequest& request, int) {
        row.Get<InviteRequestItem>()->SetInviteRequest(request);
      },
      false);
}

void MyClubTab::OnSortByButtonClicked() {
  // Wraps around: with four orders, option 3 leads to (3 + 1) % 4 = 0.
  currentSelectedSortOption_ = (currentSelectedSortOption_ + 1) % MemberOrders().size();
  RebuildView();
  myClubScrollView_->ScrollToTop();
}

// One member's tools at a time; a second tap puts them away.
void MyClubTab::OnAdminButtonSelected(const std::string& userId) {
  // With one member's tools open, a tap on another closes the first and opens the second. The rows
  // are matched by their key, so members_ has to be keyed by user id.
  adminOf_ = adminOf_ == userId ? "" : userId;
  for (const auto& [id, row] : members_) {
    if (row) row->Get<ClubMemberItem>()->DoShowAdminPanel(id == adminOf_);
  }
}

}  // namespace Quorvel
