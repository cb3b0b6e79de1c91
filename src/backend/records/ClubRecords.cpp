#include "backend/records/ClubRecords.h"

#include "backend/records/ReferralRecords.h"
#include "base/Text.h"
#include "base/Utf8.h"
#include "core/extension/StringExtensions.h"
#include "framework/config/GameConfiguration.h"
#include "player/Lookups.h"
#include "player/ProfileSettings.h"

namespace Quorvel {

ENUM(ClubRegion, NorthAmerica, SouthAmerica, WesternEurope, EasternEurope, Africa, Asia, Oceanic)
ENUM(ClubMemberState, unknown, leader, member, coleader)
ENUM(ClubMemberPower, publicOnly, regular, admin, superAdmin)
ENUM(ClubSystemChatMessageType, info, tournamentEntry, tournamentEnd, tournamentWin, chest, completeChapter,
     completeEvent)
ENUM(ClubChatMessageOwnerType, system, club, user)
ENUM(ClubInviteRequestAction, accept, reject)
ENUM(ClubInviteRequestState, pending, accepted, rejected)
ENUM(ClubWeeklyStatsUserType, topPlayer, topDonator)
ENUM(WeeklyStatType, donations, levels, trophies)
ENUM(GiftBoxType, diamondBox)
ENUM(ClubChestMessageType, start, newTier, endReminder, end, topMembers)

RECORD(ClubData, clubName, clubBadgeId, clubMotto, clubIsPublic, clubMinLevelIndex, clubRegion, clubLanguage)
RECORD(BasicClubProfile, clubId, clubMembersCount, clubScore, clubWeeklyDonations, clubWeeklyLevels,
       clubWeeklyTrophies, clubMaxMembers, clubData, wonLeaderboardIds)
RECORD(SearchFilter, clubName, showFullClubs, levelRequired, countryCode)
RECORD_OF(ClubMemberProfile, FacebookUserProfile, clubId, state, weeklyDonations, weeklyLevels,
          weeklyTrophies, chatFlagCount, lastUpdateAt)
RECORD(ClubInviteRequest, requestId, cognitoId, requestTimestamp, rejectionTimestamp, userProfile, state,
       message)
RECORD(ClubDonationRequest, requestId, cognitoId, requestTimestamp, contributions, maxContributions, expired)
RECORD(ClubDonationRequestResponse, error, donationRequest, timeUntilRequestAvailable)
RECORD_OF(WeeklyTopUser, UserClubProfile, value, contributors)
RECORD(ClubWeeklyStats, messageId, timestamp, expired, topPlayer, topDonator)
RECORD(UserChatMessageData, score, leagueUserProfile, royalTitle)
RECORD_OF(UserChatMessageProfile, UserClubProfile, data)
RECORD(ChestMessageData, type, chestId, tier, totalTiers, isMaxTierCompleted, msBeforeEnd)
RECORD(BoardGameMessageData, eventId, chapterIndex)
RECORD(ClubChatMessage, messageId, ownerId, timestamp, message, users, type, ownerType, flaggers,
       clubChestData, boardGameData)
RECORD(GiftBox, timestamp, id, spriteId, bundle, gifter, boxType, availableUntilTimestamp, allowedClaimers)
RECORD_OF(PublicClubProfile, BasicClubProfile, clubMembers)
RECORD_OF(PrivateClubProfile, PublicClubProfile, inviteRequests, donationRequests, chatMessages,
          singleChestData, weeklyStats, giftBoxes, pinnedMessage, allowClubChest)

namespace {

const PrivateClubProfile* MyClub() {
  const auto config = Lookups::Configuration();
  return config ? config->clubProfile.get() : nullptr;
}

enum class Lines { One, Many };
constexpr std::size_t mostInName = 40, mostInText = 400;

std::string Clean(std::string_view text, std::size_t longest, Lines lines) {
  std::string clean;
  std::size_t length = 0;
  for (std::size_t at = 0; at < text.size() && length < longest; ++length) {
    const char32_t character = Utf8::Next(text, at);
    const bool isBreak = character == '\n' || character == '\t' || character == 0x2028 || character == 0x2029;
    const bool isControl = character < ' ' || (character >= 0x7F && character < 0xA0) ||
                           (character >= 0x202A && character <= 0x202E) ||  // these turn a line around
                           (character >= 0x2066 && character <= 0x2069);
    if (isBreak) {
      clean += lines == Lines::Many && character == '\n' ? '\n' : ' ';
    } else if (!isControl) {
      Utf8::Append(clean, character);
    }
  }
  return clean;
}

void CleanName(std::string& name) { name = Clean(name, mostInName, Lines::One); }
// Names of players are escaped, and stay so.
void CleanEscapedName(std::string& escaped) {
  const std::string name = UnescapeName(escaped), clean = Clean(name, mostInName, Lines::One);
  if (clean != name) escaped = EscapeName(clean);
}
void CleanText(std::string& text) { text = Clean(text, mostInText, Lines::Many); }

}  // namespace

bool BasicClubProfile::IsMine() const { return clubId == (MyClub() ? MyClub()->clubId : ""); }

bool SearchFilter::IsEmpty() const {
  return IsBlank(clubName) && !showFullClubs && levelRequired == 0 && IsBlank(countryCode);
}

ClubMemberProfile ClubMemberProfile::GetMyClubMemberProfile() {
  ClubMemberProfile me = GetMyFacebookUserProfile<ClubMemberProfile>();
  if (!MyClub()) return me;
  const auto& members = MyClub()->clubMembers;
  const auto found = std::ranges::find_if(members, [](const auto& member) { return member.IsMine(); });
  if (found == members.end()) return me;
  me.clubId = found->clubId;
  me.state = found->state;
  me.weeklyDonations = found->weeklyDonations;
  me.weeklyLevels = found->weeklyLevels;
  me.weeklyTrophies = found->weeklyTrophies;
  me.chatFlagCount = found->chatFlagCount;
  me.lastUpdateAt = found->lastUpdateAt;
  return me;
}

void CleanTexts(BaseProfile& player) { CleanEscapedName(player.name); }

void CleanTexts(FacebookUserProfile& player) {
  CleanTexts(static_cast<BaseProfile&>(player));
  if (player.facebook) CleanEscapedName(player.facebook->name);
  if (player.clubProfile) CleanTexts(*player.clubProfile);
}

void CleanTexts(ReferralData& data) {
  if (data.referrer) CleanEscapedName(data.referrer->userName);
}

void CleanTexts(BasicClubProfile& club) {
  CleanName(club.clubData.clubName);
  club.clubData.clubMotto = Clean(club.clubData.clubMotto, mostInText, Lines::One);
}

void CleanTexts(PublicClubProfile& club) {
  CleanTexts(static_cast<BasicClubProfile&>(club));
  for (ClubMemberProfile& member : club.clubMembers) CleanTexts(member);
}

void CleanTexts(ClubChatMessage& message) {
  // The game's own field sends no line breaks; hundreds of them would push away all that others wrote.
  const bool isOfPlayer = message.ownerType == ClubChatMessageOwnerType::user;
  message.message = Clean(message.message, mostInText, isOfPlayer ? Lines::One : Lines::Many);
  for (auto& user : message.users) {
    CleanName(user.name);
    if (user.data && user.data->leagueUserProfile) CleanTexts(*user.data->leagueUserProfile);
  }
}

void CleanTexts(LeagueRankingResult& ranking) {
  for (LeagueUserProfile& player : ranking.topRanks) CleanTexts(player);
}

void CleanTexts(HallOfFameEntry& entry) {
  if (entry.profile) CleanTexts(*entry.profile);
}

void CleanTexts(PrivateClubProfile& club) {
  CleanTexts(static_cast<PublicClubProfile&>(club));
  CleanText(club.pinnedMessage);
  for (ClubInviteRequest& request : club.inviteRequests) {
    CleanText(request.message);
    CleanTexts(request.userProfile);
  }
  for (ClubChatMessage& message : club.chatMessages) CleanTexts(message);
  for (ClubWeeklyStats& stats : club.weeklyStats) {
    if (stats.topPlayer) CleanName(stats.topPlayer->name);
    if (stats.topDonator) CleanName(stats.topDonator->name);
  }
  for (GiftBox& box : club.giftBoxes) CleanName(box.gifter.name);
}

}  // namespace Quorvel
