#pragma once

#include "backend/records/BasicClubRecords.h"
#include "presentation/popups/PopupOf.h"
#include "ui/widgets/YieldButton.h"

namespace Quorvel {

class ClubInfoItem;
class UiInputField;

struct ClubJoinRequestPopupData : PopupBaseData {
  BasicClubProfile clubProfile;
};

// A message to a club that lets people in by request.
class PopupClubJoinRequest : public PopupOf<ClubJoinRequestPopupData> {
  COMPONENT_BODY(PopupClubJoinRequest)
 public:
  static constexpr const char *InviteSentLocTag = "club_invite_sent",
                              *DefaultMessageLocTag = "club_invite_default_message";

 protected:
  void OnWake() override;
  void Fill(const ClubJoinRequestPopupData& data) override;

 private:
  static Routine Send(Handle<PopupClubJoinRequest> self, std::string clubId, std::string message);

  Handle<ClubInfoItem> clubInfoItem_;
  Handle<UiInputField> messageField_;
  Handle<YieldButton> acceptButton_;
  std::string clubId_;
};

}  // namespace Quorvel
