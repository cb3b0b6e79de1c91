#pragma once

#include "backend/records/BasicClubRecords.h"
#include "backend/records/TournamentRecords.h"
#include "base/Json.h"
#include "core/types/Bundle.h"
#include "meta/clubs/chest/ClubChestData.h"

// A club as its members see it. All times are UTC milliseconds.
namespace Quorvel {

struct ReferralData;

enum class ClubMemberPower { publicOnly, regular, admin, superAdmin };
enum class ClubSystemChatMessageType {
  info,
  tournamentEntry,
  tournamentEnd,
  tournamentWin,
  chest,
  completeChapter,
  completeEvent
};
enum class ClubChatMessageOwnerType { system, club, user };
enum class ClubInviteRequestAction { accept, reject };
enum class ClubInviteRequestState { pending, accepted, rejected };
enum class ClubWeeklyStatsUserType { topPlayer, topDonator };
enum class WeeklyStatType { donations, levels, trophies };
enum class GiftBoxType { diamondBox };
enum class ClubChestMessageType { start, newTier, endReminder, end, topMembers };

struct ClubMemberProfile : FacebookUserProfile {
  std::string clubId;
  ClubMemberState state{};
  int weeklyDonations = 0, weeklyLevels = 0, weeklyTrophies = 0;
  int chatFlagCount = 0;
  std::int64_t lastUpdateAt = 0;

  // The player, with what his club knows of him.
  static ClubMemberProfile GetMyClubMemberProfile();
};

// What the chat shows as a row of its own: {Id, Timestamp}.
template <class T>
concept IFetchable = requires(const T& item) {
  { item.Id() } -> std::convertible_to<const std::string&>;
  { item.Timestamp() } -> std::convertible_to<std::int64_t>;
};

// Somebody who wants to join a club that isn't open to all.
struct ClubInviteRequest {
  std::string requestId, cognitoId;
  std::int64_t requestTimestamp = 0, rejectionTimestamp = 0;
  FacebookUserProfile userProfile;
  ClubInviteRequestState state{};
  std::string message;

  const std::string& Id() const { return requestId; }
  std::int64_t Timestamp() const { return requestTimestamp; }
  std::string GetId() const { return cognitoId; }
  bool IsMine() const { return userProfile.IsMine(); }
};

// A member asks for free plays.
struct ClubDonationRequest {
  static constexpr std::int64_t RequestCooldown = 14'400'000;  // ms

  std::string requestId, cognitoId;
  std::int64_t requestTimestamp = 0;
  std::vector<std::string> contributions;  // who has helped
  int maxContributions = 0;
  bool expired = false;

  const std::string& Id() const { return requestId; }
  std::int64_t Timestamp() const { return requestTimestamp; }
};
struct ClubDonationRequestResponse {
  Json error;
  std::optional<ClubDonationRequest> donationRequest;
  std::int64_t timeUntilRequestAvailable = 0;  // ms
};

// Who won and who gave most in a week.
struct WeeklyTopUser : UserClubProfile {
  int value = 0;
  std::vector<std::string> contributors;  // who has thanked him
};
struct ClubWeeklyStats {
  using TopUser = WeeklyTopUser;
  std::string messageId;
  std::int64_t timestamp = 0;
  bool expired = false;
  std::optional<TopUser> topPlayer, topDonator;

  const std::string& Id() const { return messageId; }
  std::int64_t Timestamp() const { return timestamp; }
};

// Somebody whom a system message names.
struct UserChatMessageData {
  std::optional<int> score;
  std::optional<LeagueUserProfile> leagueUserProfile;
  RoyalTitle royalTitle{};
};
struct UserChatMessageProfile : UserClubProfile {
  std::optional<UserChatMessageData> data;
};
struct ChestMessageData {
  ClubChestMessageType type{};
  std::string chestId;
  int tier = 0, totalTiers = 0;
  bool isMaxTierCompleted = false;
  std::int64_t msBeforeEnd = 0;
};
struct BoardGameMessageData {
  std::string eventId;
  std::optional<int> chapterIndex;
};

struct ClubChatMessage {
  std::string messageId, ownerId;
  std::int64_t timestamp = 0;
  std::string message;
  std::vector<UserChatMessageProfile> users;
  ClubSystemChatMessageType type{};
  ClubChatMessageOwnerType ownerType{};
  std::vector<std::string> flaggers;
  std::optional<ChestMessageData> clubChestData;
  std::optional<BoardGameMessageData> boardGameData;

  const std::string& Id() const { return messageId; }
  std::int64_t Timestamp() const { return timestamp; }
};

// A member has bought something for all.
struct GiftBox {
  std::int64_t timestamp = 0;
  std::string id;
  int spriteId = 0;
  std::shared_ptr<Bundle> bundle;
  UserClubProfile gifter;
  GiftBoxType boxType{};
  std::int64_t availableUntilTimestamp = 0;
  OrderedMap<std::string, bool> allowedClaimers;

  const std::string& Id() const { return id; }
  std::int64_t Timestamp() const { return timestamp; }
};

struct PublicClubProfile : BasicClubProfile {
  std::vector<ClubMemberProfile> clubMembers;
};

struct PrivateClubProfile : PublicClubProfile {
  std::vector<ClubInviteRequest> inviteRequests;
  std::vector<ClubDonationRequest> donationRequests;
  std::vector<ClubChatMessage> chatMessages;
  std::optional<ClubChestData> singleChestData;
  std::vector<ClubWeeklyStats> weeklyStats;
  std::vector<GiftBox> giftBoxes;
  std::string pinnedMessage;
  bool allowClubChest = false;
};

// Which parts of a private profile the servers shall fill: flags, to be joined with |.
namespace ClubInformation {
inline constexpr int none = 0, clubId = 1, clubMembers = 2, clubMaxMembers = 4, clubData = 8,
                     donationRequests = 16, chatMessages = 32, singleChestData = 64, weeklyStats = 128,
                     pinnedMessage = 256, giftBoxes = 512, wonLeaderboardIds = 1024, inviteRequests = 2048,
                     all = -1;
}

// Texts of other players as the game may show them: without control characters, in a sensible length, and
// names and mottos in one line. Once, right after an answer was read.
void CleanTexts(BasicClubProfile& club);
void CleanTexts(PublicClubProfile& club);
void CleanTexts(PrivateClubProfile& club);
void CleanTexts(BaseProfile& player);
void CleanTexts(FacebookUserProfile& player);  // his club's, too
void CleanTexts(ClubChatMessage& message);
void CleanTexts(LeagueRankingResult& ranking);
void CleanTexts(HallOfFameEntry& entry);
void CleanTexts(ReferralData& data);

}  // namespace Quorvel
