#pragma once

#include "backend/AWSCognitoLambda.h"
#include "backend/records/BasicClubRecords.h"
#include "base/Routine.h"

// Whatever the clubs ask of the servers, and what the player reads when that fails. From any screen.
namespace Quorvel {

struct AnalyticsClubData;

namespace ClubErrors {
void HandleClubsApiError(const Json& error);
void HandleClubsApiException(const CloudFrontException& exception);
void HandleClubsApiException(ErrorCodes code);
void ShowError(const std::string& message, const std::string& title = {});
std::string MaintenanceText();  // that the clubs rest, and until when if that is known
}  // namespace ClubErrors

// The handlers of such a call. One of the two runs, once: a failure was shown before.
//
//   Servers().JoinClub(clubId, ClubHandlers<const OwnClub&>([](const OwnClub& club) { ... }, [] { ... }));
template <class... Result>
LambdaHandlers<Result...> ClubHandlers(std::type_identity_t<std::function<void(Result...)>> onResult,
                                       std::function<void()> onFailure = {}) {
  return {.OnResult = std::move(onResult),
          .OnError =
              [onFailure](const Json& error) {
                ClubErrors::HandleClubsApiError(error);
                if (onFailure) onFailure();
              },
          .OnException =
              [onFailure](const CloudFrontException& exception) {
                ClubErrors::HandleClubsApiException(exception);
                if (onFailure) onFailure();
              }};
}
using OwnClub = AWSCognitoLambda::OwnClub;

// Asks for the player's club, and takes it over. `afterAction` hears when that is done, however it went.
void RefreshOwnClub(const std::function<void(bool succeeded)>& afterAction = {});

// An attempt to join: at once, by a request to the leader, or not at all, and then the player reads why not.
// `onEnd` hears whether he is a member now.
Routine TryToJoinClub(BasicClubProfile club, std::function<void(bool isMember)> onEnd = {});

// What analytics hears of a deed in a club; without an id in the player's own.
std::shared_ptr<AnalyticsClubData> ClubRecord(std::string clubId = {}, const std::string& targetUserId = {});

}  // namespace Quorvel
