// What the servers offer for clubs, rankings and invitations.
#include "backend/LambdaReading.h"
#include "backend/records/ClubRecords.h"
#include "backend/records/ReferralRecords.h"
#include "backend/records/TournamentRecords.h"

namespace Quorvel {

using enum LambdaInvocationType;
using namespace LambdaReading;
using Lambda = AWSCognitoLambda;

namespace {

template <class E>
Json Number(E value) {
  return static_cast<int>(value);
}

// Each answer of a club function tells whether the clubs rest, also when the caller doesn't listen.
template <class... Result>
JsonHandlers ReadsClub(Lambda& lambda, LambdaHandlers<Result...> handlers) {
  JsonHandlers reads = Reads(std::move(handlers));
  return {.OnResult =
              [&lambda, onResult = std::move(reads.OnResult)](const Json& result) {
                lambda.OnClubsApiSuccess();
                if (onResult) onResult(result);
              },
          .OnError = [&lambda, onError = std::move(reads.OnError)](
                         const Json& error) { lambda.OnClubsApiError(error, onError); },
          .OnException = std::move(reads.OnException)};
}

}  // namespace

// --- Clubs

Lambda::Request Lambda::GetPublicClubProfiles(const std::vector<std::string>& clubIds,
                                              ClubListHandlers handlers) {
  return Call("ClubsApiGetPublicClubProfiles", Parameters({{"clubIds", Texts(clubIds)}}),
              ReadsClub(*this, std::move(handlers)));
}

Lambda::Request Lambda::GetPublicClubProfile(const std::string& clubId,
                                             LambdaHandlers<const PublicClubProfile&> handlers) {
  return Call("ClubsApiGetPublicClubProfile", Parameters({{"clubId", clubId}}),
              ReadsClub(*this, std::move(handlers)));
}

Lambda::Request Lambda::GetPrivateClubProfile(int projectedAttributes, OwnClubHandlers handlers) {
  return Call("ClubsApiGetPrivateClubProfile", Parameters({{"projectedAttributes", projectedAttributes}}),
              ReadsClub(*this, std::move(handlers)), SubscribeToPending);
}

Lambda::Request Lambda::SearchClubs(const SearchFilter& searchFilter, ClubListHandlers handlers) {
  return Call("ClubsApiSearchClubs",
              Parameters({{"searchFilter", ToJson(searchFilter, {.OmitDefaults = true})}}),
              ReadsClub(*this, std::move(handlers)));
}

Lambda::Request Lambda::FetchSuitableClubs(ClubListHandlers handlers) {
  return Call("ClubsApiFetchSuitableClubs", Parameters({}), ReadsClub(*this, std::move(handlers)));
}

Lambda::Request Lambda::CreateClub(const ClubData& clubData, OwnClubHandlers handlers) {
  return Call("ClubsApiCreateClub", Parameters({{"clubData", ToJson(clubData, {.OmitDefaults = true})}}),
              ReadsClub(*this, std::move(handlers)));
}

Lambda::Request Lambda::UpdateClub(const ClubData& clubData, OwnClubHandlers handlers) {
  return Call("ClubsApiUpdateClub", Parameters({{"clubData", ToJson(clubData, {.OmitDefaults = true})}}),
              ReadsClub(*this, std::move(handlers)));
}

Lambda::Request Lambda::JoinClub(const std::string& clubId, OwnClubHandlers handlers) {
  return Call("ClubsApiJoinClub", Parameters({{"clubId", clubId}}), ReadsClub(*this, std::move(handlers)));
}

Lambda::Request Lambda::RequestInvite(const std::string& clubId, const std::string& message,
                                      bool isDefaultMessage,
                                      LambdaHandlers<const ClubInviteRequest&> handlers) {
  return Call("ClubsApiRequestInvite",
              Parameters({{"clubId", clubId}, {"message", message}, {"isDefaultMessage", isDefaultMessage}}),
              ReadsClub(*this, std::move(handlers)));
}

Lambda::Request Lambda::HandleInviteRequest(const std::string& requestId, ClubInviteRequestAction action,
                                            LambdaHandlers<> handlers) {
  return Call("ClubsApiHandleInviteRequest",
              Parameters({{"requestId", requestId}, {"action", NameOf(action)}}),
              ReadsClub(*this, std::move(handlers)));
}

Lambda::Request Lambda::LeaveClub(LambdaHandlers<> handlers) {
  return Call("ClubsApiLeaveClub", Parameters({}), ReadsClub(*this, std::move(handlers)));
}

Lambda::Request Lambda::KickUser(const std::string& cognitoIdToKick, OwnClubHandlers handlers) {
  return Call("ClubsApiKickUser", Parameters({{"cognitoIdToKick", cognitoIdToKick}}),
              ReadsClub(*this, std::move(handlers)));
}

Lambda::Request Lambda::PromoteUser(const std::string& cognitoIdToPromote, ClubMemberState newState,
                                    OwnClubHandlers handlers) {
  return Call("ClubsApiPromoteUser",
              Parameters({{"cognitoIdToPromote", cognitoIdToPromote}, {"newState", NameOf(newState)}}),
              ReadsClub(*this, std::move(handlers)));
}

Lambda::Request Lambda::RequestDonation(LambdaHandlers<const ClubDonationRequestResponse&> handlers) {
  return Call("ClubsApiRequestDonation", Parameters({}), ReadsClub(*this, std::move(handlers)));
}

Lambda::Request Lambda::HandleDonationRequest(const std::string& requestId, LambdaHandlers<> handlers) {
  return Call("ClubsApiHandleDonationRequest", Parameters({{"requestId", requestId}}),
              ReadsClub(*this, std::move(handlers)));
}

Lambda::Request Lambda::PushChatMessage(const std::string& message,
                                        LambdaHandlers<const ClubChatMessage&> handlers) {
  return Call("ClubsApiPushChatMessage", Parameters({{"message", message}}),
              ReadsClub(*this, std::move(handlers)));
}

Lambda::Request Lambda::UpdateClubPinnedMessage(const std::string& message, LambdaHandlers<> handlers) {
  return Call("ClubsApiUpdateClubPinnedMessage", Parameters({{"message", message}}),
              ReadsClub(*this, std::move(handlers)));
}

Lambda::Request Lambda::FlagChatMessage(const std::string& messageId, LambdaHandlers<> handlers) {
  return Call("ClubsApiFlagChatMessage", Parameters({{"messageId", messageId}}),
              ReadsClub(*this, std::move(handlers)));
}

Lambda::Request Lambda::HandleWeeklyContribution(const std::string& requestId,
                                                 ClubWeeklyStatsUserType userType,
                                                 LambdaHandlers<> handlers) {
  return Call("ClubsApiHandleWeeklyContribution",
              Parameters({{"requestId", requestId}, {"userType", NameOf(userType)}}),
              ReadsClub(*this, std::move(handlers)));
}

Lambda::Request Lambda::ClaimGiftBox(const std::string& giftBoxUUID,
                                     LambdaHandlers<const GiftBox&> handlers) {
  return Call("ClubsApiClaimGiftBox", Parameters({{"giftBoxUUID", giftBoxUUID}}),
              ReadsClub(*this, std::move(handlers)));
}

Lambda::Request Lambda::PushCompleteChapterMsg(const std::string& eventId, int chapterIndex,
                                               LambdaHandlers<const ClubChatMessage&> handlers) {
  return Call("ClubsApiPushCompleteChapterMsg",
              Parameters({{"eventId", eventId}, {"chapterIndex", chapterIndex}}),
              ReadsClub(*this, std::move(handlers)));
}

Lambda::Request Lambda::PushCompleteEventMessage(const std::string& eventId,
                                                 LambdaHandlers<const ClubChatMessage&> handlers) {
  return Call("ClubsApiPushCompleteEventMessage", Parameters({{"eventId", eventId}}),
              ReadsClub(*this, std::move(handlers)));
}

// --- Rankings

Lambda::Request Lambda::GetHallOfFameAsync(LambdaHandlers<const std::vector<HallOfFameEntry>&> handlers) {
  return Call("GetHallOfFame", Parameters({}), Reads(std::move(handlers)), SubscribeToPending);
}

Lambda::Request Lambda::ChooseHallOfFameTitleAsync(RoyalTitle royalTitle, const std::string& leaderboardId,
                                                   LambdaHandlers<const HallOfFameEntry&> handlers) {
  return Call("ChooseHallOfFameTitle",
              Parameters({{"royalTitle", Number(royalTitle)}, {"leaderboardId", leaderboardId}}),
              Reads(std::move(handlers)));
}

Lambda::Request Lambda::GetLeagueRankingAsync(const std::string& leaderboardOrRootId, int limit,
                                              RankingHandlers handlers) {
  return Call("GetLeagueRanking",
              Parameters({{"leaderboardOrRootId", leaderboardOrRootId}, {"limit", limit}}),
              Reads(std::move(handlers)));
}

Lambda::Request Lambda::GetLeagueRankingAsync(SharedLeagues sharedLeagueId, int sharedTournamentId, int limit,
                                              RankingHandlers handlers) {
  return Call("GetLeagueRanking",
              Parameters({{"sharedLeagueId", Number(sharedLeagueId)},
                          {"sharedTournamentId", sharedTournamentId},
                          {"limit", limit}}),
              Reads(std::move(handlers)));
}

Lambda::Request Lambda::GetLeagueRankingAsync(TournamentTypes tournamentType, int limit,
                                              RankingHandlers handlers) {
  return Call("GetLeagueRanking", Parameters({{"tournamentType", Number(tournamentType)}, {"limit", limit}}),
              Reads(std::move(handlers)));
}

Lambda::Request Lambda::GetRankingAsync(RankingZones zone, RankingTypes type, JsonHandlers handlers) {
  return Call("GetRanking", Parameters({{"zone", Number(zone)}, {"type", Number(type)}}),
              std::move(handlers));
}

// --- Invitations

Lambda::Request Lambda::GetReferralData(LambdaHandlers<const ReferralData&> handlers) {
  return Call("ReferralApiGetReferralData", Parameters({}), Reads(std::move(handlers)));
}

Lambda::Request Lambda::UpdateReferrer(const std::string& referrerId,
                                       LambdaHandlers<const ReferralData&> handlers) {
  return Call("ReferralApiUpdateReferrer", Parameters({{"referrerId", referrerId}}),
              Reads(std::move(handlers)));
}

Lambda::Request Lambda::UpdateReferralState(ReferralState state, LambdaHandlers<> handlers) {
  return Call("ReferralApiUpdateReferralState", Parameters({{"state", Number(state)}}),
              Reads(std::move(handlers)));
}

}  // namespace Quorvel
