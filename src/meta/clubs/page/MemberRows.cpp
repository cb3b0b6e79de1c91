/*
 * Fills the rows for club members and for players who ask to join, and settles how members are
 * sorted and what one role may do with another. The buttons run routines that send a request and
 * wait for it. A success ends in HandleNewUsersClub with the changed club, a refusal in a fresh
 * fetch. Routines copy ids and requests before they wait, because a row can meanwhile be gone or
 * show somebody else.
 */
#include "meta/clubs/page/MemberRows.h"

#include "analytics/AnalyticsDataDispatcher.h"
#include "analytics/records/AccountRecords.h"
#include "base/Clock.h"
#include "base/Text.h"
#include "core/extension/DateTimeExtension.h"
#include "core/services/Localization.h"
#include "engine/text/RichText.h"
#include "meta/clubs/ClubCalls.h"
#include "meta/clubs/ClubRows.h"
#include "meta/clubs/ClubSettings.h"
#include "player/Lookups.h"
#include "player/UserSettings.h"
#include "presentation/flow/ShowAndWait.h"
#include "presentation/popups/MessagePopups.h"

namespace Quorvel {

COMPONENT(ClubMemberItem, RankedUserItem,
          FIELDS(sortingTerm_, userRankText_, promoteButton_, demoteButton_, kickButton_, adminPanelGO_))
COMPONENT(InviteRequestItem, UserItem, FIELDS(inviteMessageText_, acceptButton_, rejectButton_))

namespace {

// A member with neither levels nor trophies still scores 1; level index 9 with 120 trophies gives
// 9 + 120 + 1 = 130.
std::int64_t Score(const ClubMemberProfile& member) { return member.levelIndex + member.trophies + 1; }
std::int64_t WeeklyScore(const ClubMemberProfile& member) {
  return member.weeklyLevels + member.weeklyTrophies;
}
std::string Number(const char* term, std::int64_t value) { return WithTerm(term, static_cast<int>(value)); }

// Key and text stand side by side so that a row shows the figure it is sorted by. The tab starts
// with the first entry and steps through the rest in this order. The lambdas capture nothing,
// which lets them become plain function pointers.
constexpr MemberOrder orders[] = {
    {"club_score", Score,
     [](const ClubMemberProfile& member) { return Number("club_score", Score(member)); }},
    {"club_sort_score7days", WeeklyScore,
     [](const ClubMemberProfile& member) { return Number("club_sort_score7days", WeeklyScore(member)); }},
    {"club_sort_helps7days",
     [](const ClubMemberProfile& member) { return std::int64_t{member.weeklyDonations}; },
     [](const ClubMemberProfile& member) { return Number("club_sort_helps7days", member.weeklyDonations); }},
    {"club_sort_lastOnline", [](const ClubMemberProfile& member) { return member.lastUpdateAt; },
     [](const ClubMemberProfile& member) {
       return WithTerm("club_sort_lastOnline", Extension::AsTimeAgo(member.lastUpdateAt));
     }}};

}  // namespace

// The table is static, so references to its entries stay valid; an index must be below its size.
std::span<const MemberOrder> MemberOrders() { return orders; }

void Sort(std::vector<ClubMemberProfile>& members, const MemberOrder& order) {
  // For the time of the last update, the greatest key is the latest one, so whoever was there most
  // recently comes first.
  std::ranges::stable_sort(members, std::ranges::greater(), order.Key);
}

// Nobody has rights over himself, and a role that isn't leading has none at all. Plain members can
// be kicked and promoted by any leading role; only the leader can kick others who lead, and demote
// co-leaders. A co-leader who looks at another leading member gets three times false, so Any()
// fails and a tap opens no tools.
MemberRights RightsOver(const ClubMemberProfile& other, ClubMemberState role) {
  using enum ClubMemberState;
  if (other.IsMine() || !IsLeading(role)) return {};
  const bool isPlain = !IsLeading(other.state), isLeader = role == leader;
  return {.CanKick = isLeader || isPlain,
          .CanPromote = isPlain,
          .CanDemote = isLeader && other.state == coleader};
}

namespace {

// After a refusal the rows are out of date.
void LookAgain() { Lookups::Club().FetchClub({}); }

}  // namespace

// --- members

void ClubMemberItem::OnWake() {
  // Id and name are read at the press, not here, since the row gets its member later and may get
  // another one. Kick takes them by value and never touches the row.
  kickButton_->SetYieldListener([this] { return Kick(userProfile_.userId, userProfile_.GetEscapedName()); });
  promoteButton_->SetYieldListener(
      [this] { return PromoteTo(this, userProfile_.userId, ClubMemberState::coleader); });
  demoteButton_->SetYieldListener(
      [this] { return PromoteTo(this, userProfile_.userId, ClubMemberState::member); });
}

void ClubMemberItem::SetMemberProfile(const ClubMemberProfile& memberProfile, int rankIndex,
                                      const MemberOrder& order) {
  SetUserProfile(memberProfile, rankIndex);
  sortingTerm_->SetText(order.Text(memberProfile));
  userRankText_->SetText(memberProfile.state == ClubMemberState::leader     ? Translate("club_leader")
                         : memberProfile.state == ClubMemberState::coleader ? Translate("club_coleader")
                                                                            : "");
  // The player's role is read on each filling, so rows must be filled again when it changes. The
  // rights are kept for the tap, which must not open an empty panel.
  rights_ = RightsOver(memberProfile, Lookups::Club().GetMyUserRole());
  kickButton_->Object().SetActive(rights_.CanKick);
  promoteButton_->Object().SetActive(rights_.CanPromote);
  demoteButton_->Object().SetActive(rights_.CanDemote);
}

void ClubMemberItem::OnInfoButtonTriggered() {
  // The row only reports the tap. Which panel is open is for its owner to decide, as a tap here
  // can close another row's.
  if (rights_.Any() && AdminButtonSelected) AdminButtonSelected(userProfile_.userId);
}

Routine ClubMemberItem::Kick(std::string userId, std::string name) {
  const Quorvel::Answer<bool> wantsIt;
  auto question = std::make_shared<YesNoData>();
  question->headerText = Translate("pu_kick_user_header");
  question->messageText = fmt::format("{}\n{}", WithoutTags(name), Translate("pu_kick_user_message"));
  question->yesButtonAction = [wantsIt] { wantsIt.Give(true); };
  question->invitesNo = true;
  co_yield ShowAndWait<PopupYesNo>(question);
  // Only the yes button gives an answer, so closing the question in another way ends here and
  // nothing is sent.
  if (!wantsIt.HasCome()) co_return;
  co_yield CloudFrountRequestExtension::Wait(Lookups::Servers().KickUser(
      userId, ClubHandlers<const OwnClub&>(
                  [userId](const OwnClub& club) {
                    Lookups::Analytics().FireClubLeft(ClubRecord({}, userId), AnalyticsFireMode::Instant);
                    // The answer may hold no club; then the known one is left as it is.
                    if (club) Lookups::Club().HandleNewUsersClub(club);
                  },
                  LookAgain)));
}

Routine ClubMemberItem::PromoteTo(Handle<ClubMemberItem> self, std::string userId, ClubMemberState newState) {
  co_yield CloudFrountRequestExtension::Wait(Lookups::Servers().PromoteUser(
      userId, newState,
      ClubHandlers<const OwnClub&>(
          [=](const OwnClub&) {
            // The club in the answer isn't used: the member's state is changed in place, and the
            // known club is handed over again. If he is no longer found, that change is skipped,
            // but the promotion is still recorded.
            const auto club = Lookups::Club().ClubProfile();
            auto record = std::make_shared<AnalyticsClubPromotionData>();
            if (club) record->SetClubId(club->clubId);
            record->SetTargetUserId(userId);
            record->SetNewMemberState(std::string(NameOf(newState)));
            Lookups::Analytics().FireClubPromoted(std::move(record), AnalyticsFireMode::Instant);
            if (ClubMemberProfile* member = Lookups::Club().FindMember(userId)) member->state = newState;
            Lookups::Club().HandleNewUsersClub(club);
          },
          LookAgain)));
  // Its tools have done their work.
  if (self && self->userProfile_.userId == userId && self->adminPanelGO_->ActiveSelf())
    self->AdminButtonSelected(userId);
}

// --- requests

void InviteRequestItem::OnWake() {
  acceptButton_->SetYieldListener([this] { return Answer(this, ClubInviteRequestAction::accept); });
  rejectButton_->SetYieldListener([this] { return Answer(this, ClubInviteRequestAction::reject); });
}

void InviteRequestItem::SetInviteRequest(const ClubInviteRequest& inviteRequest) {
  // Kept whole, since Answer needs the id and the profile long after the texts are set.
  inviteRequest_ = inviteRequest;
  SetUserProfile(inviteRequest.userProfile);
  // A message of nothing but blanks shows no text, rather than a pair of quotation marks around
  // nothing.
  inviteMessageText_->SetText(IsBlank(inviteRequest.message) ? ""
                                                             : fmt::format("\"{}\"", inviteRequest.message));
}

namespace {

// At once, as far as the game knows it; the servers tell the rest.
void TakeOver(const ClubInviteRequest& request, ClubInviteRequestAction action) {
  const auto club = Lookups::Club().ClubProfile();
  if (!club) return;
  // The changes are made on a copy, so whoever holds the known profile doesn't see it half done;
  // the copy takes its place when it is complete.
  const auto changed = std::make_shared<PrivateClubProfile>(*club);
  // The request goes whether it was accepted or rejected. If it is no longer listed, nothing is
  // erased.
  std::erase_if(changed->inviteRequests,
                [&](const auto& other) { return other.requestId == request.requestId; });
  if (action == ClubInviteRequestAction::accept) {
    ClubMemberProfile member;
    // A request carries a player's profile only, so just that base part is assigned. Club, role
    // and time are set below; weekly figures keep the values a new ClubMemberProfile starts with.
    static_cast<FacebookUserProfile&>(member) = request.userProfile;
    member.clubId = club->clubId;
    member.state = ClubMemberState::member;
    member.lastUpdateAt = Clock::UtcNow();
    changed->clubMembers.push_back(std::move(member));
    // The count is kept apart from the list, so both must grow: with 29 members, the list and the
    // count both go to 30.
    ++changed->clubMembersCount;
    Lookups::Analytics().FireClubJoined(ClubRecord(club->clubId, request.cognitoId),
                                        AnalyticsFireMode::Instant);
  }
  Lookups::Club().HandleNewUsersClub(changed);
  RefreshOwnClub();
}

}  // namespace

// Of the two buttons only one may send. The row goes once the answer has arrived.
Routine InviteRequestItem::Answer(Handle<InviteRequestItem> self, ClubInviteRequestAction action) {
  // Copied before the wait, as the row may be given another request before the answer comes, and
  // TakeOver must still deal with this one.
  const ClubInviteRequest request = self->inviteRequest_;
  const Handle<YieldButton> other =
      action == ClubInviteRequestAction::accept ? self->rejectButton_ : self->acceptButton_;
  other->SetInteractable(false);
  co_yield CloudFrountRequestExtension::Wait(Lookups::Servers().HandleInviteRequest(
      request.requestId, action, ClubHandlers<>([=] { TakeOver(request, action); }, LookAgain)));
  // Opened again after success and failure alike, because a row that stays or is used again needs
  // both buttons. The button may also be gone with its row.
  if (other) other->SetInteractable(true);
}

}  // namespace Quorvel
