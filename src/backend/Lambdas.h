#pragma once

#include <array>
#include <string>
#include <string_view>
#include <unordered_map>

#include "base/Json.h"

namespace Quorvel {

// Under which path the servers offer each function.
class Lambdas {
 public:
  static constexpr std::array<std::string_view, 39> Names = {"BuyWithVC",
                                                             "ChooseHallOfFameTitle",
                                                             "ClaimRefillReward",
                                                             "ClubsApiClaimGiftBox",
                                                             "ClubsApiCreateClub",
                                                             "ClubsApiFetchSuitableClubs",
                                                             "ClubsApiFlagChatMessage",
                                                             "ClubsApiGetPrivateClubProfile",
                                                             "ClubsApiGetPublicClubProfile",
                                                             "ClubsApiGetPublicClubProfiles",
                                                             "ClubsApiHandleDonationRequest",
                                                             "ClubsApiHandleInviteRequest",
                                                             "ClubsApiHandleWeeklyContribution",
                                                             "ClubsApiJoinClub",
                                                             "ClubsApiKickUser",
                                                             "ClubsApiLeaveClub",
                                                             "ClubsApiPromoteUser",
                                                             "ClubsApiPushChatMessage",
                                                             "ClubsApiPushCompleteChapterMsg",
                                                             "ClubsApiPushCompleteEventMessage",
                                                             "ClubsApiRequestDonation",
                                                             "ClubsApiRequestInvite",
                                                             "ClubsApiSearchClubs",
                                                             "ClubsApiUpdateClub",
                                                             "ClubsApiUpdateClubPinnedMessage",
                                                             "GetConfiguration",
                                                             "GetFriendsProgress",
                                                             "GetHallOfFame",
                                                             "GetInbox",
                                                             "GetLeagueRanking",
                                                             "GetRanking",
                                                             "GetUserProfiles",
                                                             "RedeemGiftCodes",
                                                             "ReferralApiGetReferralData",
                                                             "ReferralApiUpdateReferralState",
                                                             "ReferralApiUpdateReferrer",
                                                             "SendSNSToken",
                                                             "SyncUser",
                                                             "ThirdPartyLogin"};

  // From {"Lambda": [{"FunctionName", "FunctionPath"}]}; the last entry of a name counts. An assertion names
  // each function without a path: calls of it are refused, all others work.
  static Lambdas CreateFromJson(const Json& data);

  // "" for a function that the table lacks.
  const std::string& operator[](std::string_view name) const;

 private:
  void CheckValidation() const;
  std::unordered_map<std::string, std::string> paths_;
};

}  // namespace Quorvel
