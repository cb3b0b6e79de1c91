#include "meta/clubs/popups/PopupClubInfo.h"

#include <ranges>

#include "analytics/AnalyticsDataDispatcher.h"
#include "analytics/records/AccountRecords.h"
#include "core/extension/Extensions.h"
#include "core/services/Localization.h"
#include "meta/clubs/chest/ClubChestSettings.h"
#include "meta/clubs/ClubCalls.h"
#include "meta/clubs/ClubRows.h"
#include "meta/clubs/ClubSettings.h"
#include "meta/clubs/page/ClubPage.h"
#include "meta/clubs/popups/PopupClubs.h"
#include "meta/clubs/popups/PopupEditClub.h"
#include "player/Lookups.h"
#include "player/UserProgress.h"
#include "player/UserSettings.h"
#include "presentation/flow/ShowAndWait.h"
#include "presentation/popups/InThisShow.h"
#include "presentation/popups/MessagePopups.h"

namespace Quorvel {

COMPONENT(PopupClubInfo, PopupBase,
          FIELDS(clubInfoItem_, clubMottoText_, scoreInfo_, membersInfo_, countryInfo_, levelRequiredInfo_,
                 statusInfo_, weeklyDonationsInfo_, editButton_, leaveButton_, joinButton_),
          METHODS(OnEditButtonPressed))

std::vector<std::string> RegionNames() {
  std::vector<std::string> names;
  for (const auto& line : std::views::split(Translate(PopupClubInfo::RegionsLocTag), '\n'))
    names.emplace_back(line.begin(), line.end());
  return names;
}

void PopupClubInfo::OnWake() {
  leaveButton_->SetYieldListener([this] { return Leave(); });
  joinButton_->SetYieldListener([this] {
    return TryToJoinClub(clubProfile_, InThisShow(*this, [this](bool isMember) {
                           if (isMember) OnCloseButtonClicked();
                         }));
  });
  joinRequestSent_ = Lookups::Club().JoinRequestSent.Subscribe([this](const std::string& clubId) {
    if (clubId != clubProfile_.clubId) return;
    joinButton_->CanBeUnlockedAfterYield = false;
    joinButton_->SetInteractable(false);
  });
}

void PopupClubInfo::Fill(const ClubInfoPopupData& data) { Show(data.clubProfile); }

void PopupClubInfo::Show(const BasicClubProfile& clubProfile) {
  clubProfile_ = clubProfile;
  const ClubData& club = clubProfile.clubData;
  clubInfoItem_->SetClubProfile(clubProfile, ClubInfoItem::Line::None, false);
  clubMottoText_->SetText(club.clubMotto.empty() ? Translate(MottoLocTag) : club.clubMotto);
  scoreInfo_->SetText(Extension::AsGoldString(clubProfile.clubScore));
  membersInfo_->SetText(fmt::format("{}/{}", clubProfile.clubMembersCount, clubProfile.clubMaxMembers));
  const auto regions = RegionNames();
  const auto region = static_cast<std::size_t>(club.clubRegion);
  countryInfo_->SetText(region < regions.size() ? regions[region] : "");
  levelRequiredInfo_->SetText(fmt::format("{}", club.clubMinLevelIndex + 1));
  statusInfo_->SetText(Translate(club.clubIsPublic ? PublicClubLocTag : PrivateClubLocTag));
  weeklyDonationsInfo_->SetText(fmt::format("{}", clubProfile.clubWeeklyDonations));

  const bool isMine = Lookups::Club().IsInClub() && clubProfile.IsMine();
  editButton_->Object().SetActive(isMine && IsLeading(Lookups::Club().GetMyUserRole()));
  leaveButton_->Object().SetActive(isMine);
  joinButton_->Object().SetActive(!isMine);
  joinButton_->SetText(JoinText(club));
  joinButton_->SetInteractable(Lookups::Club().HasClubsAccess() &&
                               Lookups::Progress().LevelIndex() >= club.clubMinLevelIndex);
}

void PopupClubInfo::OnEditButtonPressed() {
  auto data = std::make_shared<EditClubPopupData>();
  data->clubData = clubProfile_.clubData;
  const auto show = InThisShow(*this, [this](const BasicClubProfile& updated) { Show(updated); });
  data->updateClubPU = [show](const BasicClubProfile& updated) {
    show(updated);
    if (const auto* clubs = PopupManager::Instance().GetPopup<PopupClubs>()) clubs->Page().RebuildView();
  };
  Manager()->ShowPopup<PopupEditClub>(data);
}

// --- leaving

Routine PopupClubInfo::Leave() {
  const auto close = InThisShow(*this, [this] { OnCloseButtonClicked(); });
  const Answer<bool> wantsIt;
  auto question = std::make_shared<YesNoData>();
  question->headerText = Translate(LeavingClubHeaderLocTag);
  const bool isLeader = Lookups::Club().GetMyUserRole() == ClubMemberState::leader;
  question->messageText = Translate(isLeader ? "pu_club_leavingOwnMessage" : "pu_club_leavingMessage");
  question->yesButtonAction = [wantsIt] { wantsIt.Give(true); };
  question->invitesNo = true;
  co_yield ShowAndWait<PopupYesNo>(question);
  if (!wantsIt.HasCome()) co_return;
  co_yield LeaveClub();
  close();
}

CommandDelegate PopupClubInfo::LeaveClub() {
  const auto record = ClubRecord();
  const auto onLeft = [record] {
    if (ClubChestSetting* chest = Lookups::Club().ClubChests->CurrentChestSetting())
      chest->IsAbandoned.SetValue(true);
    Lookups::Analytics().FireClubLeft(record, AnalyticsFireMode::Instant);
    Lookups::Club().HandleNewUsersClub(nullptr);
  };
  // He is gone at once, and back if the servers still know him as a member.
  const auto onFailure = [] {
    Lookups::Club().HandleNewUsersClub(nullptr);
    Lookups::Club().FetchClub({});
  };
  return CloudFrountRequestExtension::Wait(Lookups::Servers().LeaveClub(ClubHandlers<>(onLeft, onFailure)));
}

}  // namespace Quorvel
