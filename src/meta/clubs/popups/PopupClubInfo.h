#pragma once

#include "backend/records/BasicClubRecords.h"
#include "engine/text/Label.h"
#include "presentation/popups/PopupOf.h"
#include "ui/widgets/YieldButton.h"

namespace Quorvel {

class ClubInfoItem;

struct ClubInfoPopupData : PopupBaseData {
  BasicClubProfile clubProfile;
};

// What is known of a club, and the way into it or out of it.
class PopupClubInfo : public PopupOf<ClubInfoPopupData> {
  COMPONENT_BODY(PopupClubInfo)
 public:
  static constexpr const char *PublicClubLocTag = "pu_club_public", *PrivateClubLocTag = "pu_club_private",
                              *MottoLocTag = "club_update_motto", *RegionsLocTag = "pu_club_regions",
                              *LeavingClubHeaderLocTag = "pu_club_leavingQuestion";
  void OnEditButtonPressed();

 protected:
  void OnWake() override;
  void Fill(const ClubInfoPopupData& data) override;

 private:
  void Show(const BasicClubProfile& clubProfile);
  Routine Leave();
  static CommandDelegate LeaveClub();

  Handle<ClubInfoItem> clubInfoItem_;
  Handle<Label> clubMottoText_, scoreInfo_, membersInfo_, countryInfo_, levelRequiredInfo_, statusInfo_,
      weeklyDonationsInfo_;
  Handle<UiButton> editButton_;
  Handle<YieldButton> leaveButton_, joinButton_;

  BasicClubProfile clubProfile_;
  Subscription joinRequestSent_;
};

// In the order of ClubRegion; a translation may have fewer.
std::vector<std::string> RegionNames();

}  // namespace Quorvel
