#include "meta/clubs/ClubCalls.h"

#include <fmt/chrono.h>

#include "analytics/AnalyticsDataDispatcher.h"
#include "analytics/records/AccountRecords.h"
#include "base/Clock.h"
#include "base/Text.h"
#include "core/extension/DateTimeExtension.h"
#include "core/extension/JsonExtension.h"
#include "core/extension/StringExtensions.h"
#include "core/services/Localization.h"
#include "meta/clubs/ClubSettings.h"
#include "meta/clubs/popups/PopupClubJoinRequest.h"
#include "meta/clubs/popups/PopupClubs.h"
#include "player/configuration/GameConfigBehaviour.h"
#include "player/Lookups.h"
#include "player/UserProgress.h"
#include "player/UserSettings.h"
#include "presentation/flow/ShowAndWait.h"
#include "presentation/popups/MessagePopups.h"

namespace Quorvel {
namespace {

bool IsErrorOpen() { return PopupManager::Instance().IsPopupOpen<PopupError>(); }

std::shared_ptr<ErrorData> Error(std::string message, const std::string& title) {
  auto data = std::make_shared<ErrorData>();
  data->messageText = std::move(message);
  if (!title.empty()) data->headerText = title;  // else the usual one
  return data;
}

// Why the player can't join; "" when he can.
std::string FindRefusal(const BasicClubProfile& club) {
  const int firstLevel = Lookups::Config().ClubMinLevelIndex();
  if (!Lookups::Club().HasClubsAccess())
    return Extension::FormatWith(Translate(ClubSettings::MinUnlockLevelTag), firstLevel + 1);
  if (Lookups::Progress().LevelIndex() < club.clubData.clubMinLevelIndex)
    return Translate(ClubSettings::MinLvlNotReachedLocTag);
  return Lookups::Club().IsInClub() ? Translate(ClubSettings::ClubJoinAlreadyOnClub) : "";
}

}  // namespace

// --- errors

std::string ClubErrors::MaintenanceText() {
  const auto until = Lookups::Servers().ClubsMaintenanceUntil;
  const auto end = until && *until > Clock::UtcNow() ? Extension::ToValidDateTime(*until) : std::nullopt;
  if (!end) return Translate(PopupClubs::UndefinedMainteanceLocTag);
  // Some versions of the library write moments in local time.
  const std::string moment = Extension::FormatWith(
      Translate("time_moment"), fmt::gmtime(std::chrono::floor<std::chrono::seconds>(*end)));
  return Extension::FormatWith(Translate(PopupClubs::MaintenanceUntilLocTag), "<u>" + moment + "</u>");
}

void ClubErrors::HandleClubsApiError(const Json& error) {
  if (Lookups::Servers().ClubsMaintenance) {
    if (auto* clubs = PopupManager::Instance().GetPopup<PopupClubs>()) PopupManager::Instance().Hide(clubs);
    if (IsErrorOpen()) return;  // several calls may hear of it
    return ShowError(MaintenanceText(), Translate(PopupClubs::InfoLocTag));
  }
  if (IsErrorOpen()) return;
  // The first codes are the client's own: it couldn't ask.
  const auto code = Extension::GetErrorCode(error);
  const ComposedErrorCode composed(error);
  if (!code || static_cast<int>(*code) < 3 || IsBlank(composed.GetDetailedDescription())) {
    PopupManager::Instance().ShowServerUnreachablePU(composed);
  } else {
    const bool isFull = code == ErrorCodes::cantJoinFullClub || code == ErrorCodes::cantRequestInviteClubFull;
    ShowError(composed.Localize(true), isFull ? Translate(PopupClubs::InfoLocTag) : "");  // nothing is wrong
  }
}

void ClubErrors::HandleClubsApiException(const CloudFrontException& exception) {
  if (!IsErrorOpen()) PopupManager::Instance().ShowServerUnreachablePU(ComposedErrorCode(exception));
}
void ClubErrors::HandleClubsApiException(ErrorCodes code) {
  if (!IsErrorOpen()) PopupManager::Instance().ShowServerUnreachablePU(ComposedErrorCode(code));
}

void ClubErrors::ShowError(const std::string& message, const std::string& title) {
  PopupManager::Instance().Run(PopupManager::Instance().ShowPopupAndWaitForClose<PopupError>(
      Error(message, title), {.enforceShow = true}));
}

// --- the player's club

void RefreshOwnClub(const std::function<void(bool)>& afterAction) {
  const auto end = [afterAction](bool succeeded) {
    if (afterAction) afterAction(succeeded);
  };
  const auto onError = [end](const Json& error) {
    // That he is no member any more shows in the clubs themselves.
    if (Extension::GetErrorCode(error) != ErrorCodes::permissionDenied)
      ClubErrors::HandleClubsApiError(error);
    end(false);
  };
  const auto onException = [end](const CloudFrontException& exception) {
    ClubErrors::HandleClubsApiException(exception);
    end(false);
  };
  Lookups::Club().FetchClub(
      {.OnResult = [end](const OwnClub&) { end(true); }, .OnError = onError, .OnException = onException});
}

Routine TryToJoinClub(BasicClubProfile club, std::function<void(bool)> onEnd) {
  if (const std::string refusal = FindRefusal(club); !refusal.empty()) {
    co_yield ShowAndWait<PopupError>(Error(refusal, {}));
  } else if (club.clubData.clubIsPublic) {
    co_yield CloudFrountRequestExtension::Wait(Lookups::Servers().JoinClub(
        club.clubId, ClubHandlers<const OwnClub&>([](const OwnClub& joined) {
          if (!joined) return;
          Lookups::Analytics().FireClubJoined(ClubRecord(joined->clubId), AnalyticsFireMode::Instant);
          Lookups::Club().HandleNewUsersClub(joined);
        })));
  } else {
    auto request = std::make_shared<ClubJoinRequestPopupData>();
    request->clubProfile = club;
    co_yield ShowAndWait<PopupClubJoinRequest>(request);
  }
  const bool isMember = Lookups::Club().IsInClub() && Lookups::Club().ClubProfile()->clubId == club.clubId;
  Lookups::Club().OnJoinProcessEndedEvent.Raise(isMember);
  if (onEnd) onEnd(isMember);
}

std::shared_ptr<AnalyticsClubData> ClubRecord(std::string clubId, const std::string& targetUserId) {
  auto record = std::make_shared<AnalyticsClubData>();
  if (clubId.empty() && Lookups::Club().IsInClub()) clubId = Lookups::Club().ClubProfile()->clubId;
  record->SetClubId(std::move(clubId));
  if (!targetUserId.empty()) record->SetTargetUserId(targetUserId);
  return record;
}

}  // namespace Quorvel
