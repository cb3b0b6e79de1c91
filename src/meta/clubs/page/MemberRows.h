#pragma once

#include "backend/records/ClubRecords.h"
#include "meta/players/UserItem.h"
#include "ui/widgets/YieldButton.h"

namespace Quorvel {

// An order of the members: its name, what is compared, and what a row says of it.
struct MemberOrder {
  const char* Term;
  std::int64_t (*Key)(const ClubMemberProfile&);
  std::string (*Text)(const ClubMemberProfile&);
};
std::span<const MemberOrder> MemberOrders();
// The highest first; equal ones stay as the club lists them.
void Sort(std::vector<ClubMemberProfile>& members, const MemberOrder& order);

// What the player may do with a member.
struct MemberRights {
  bool CanKick = false, CanPromote = false, CanDemote = false;
  bool Any() const { return CanKick || CanPromote || CanDemote; }
};
MemberRights RightsOver(const ClubMemberProfile& member, ClubMemberState role);

// A member of the player's club. A tap opens what a leader may do with him.
class ClubMemberItem : public RankedUserItem {
  COMPONENT_BODY(ClubMemberItem)
 public:
  std::function<void(const std::string& userId)> AdminButtonSelected;  // opens or closes the member's tools

  void SetMemberProfile(const ClubMemberProfile& memberProfile, int rankIndex, const MemberOrder& order);
  void DoShowAdminPanel(bool doShow) { adminPanelGO_->SetActive(doShow); }

 protected:
  void OnWake() override;
  void OnInfoButtonTriggered() override;

 private:
  static Routine Kick(std::string userId, std::string name);
  static Routine PromoteTo(Handle<ClubMemberItem> self, std::string userId, ClubMemberState newState);

  Handle<Label> sortingTerm_, userRankText_;
  Handle<YieldButton> promoteButton_, demoteButton_, kickButton_;
  Handle<SceneObject> adminPanelGO_;
  MemberRights rights_;
};

// Somebody who wants to join.
class InviteRequestItem : public UserItem {
  COMPONENT_BODY(InviteRequestItem)
 public:
  void SetInviteRequest(const ClubInviteRequest& inviteRequest);

 protected:
  void OnWake() override;

 private:
  static Routine Answer(Handle<InviteRequestItem> self, ClubInviteRequestAction action);

  Handle<Label> inviteMessageText_;
  Handle<YieldButton> acceptButton_, rejectButton_;
  ClubInviteRequest inviteRequest_;
};

}  // namespace Quorvel
