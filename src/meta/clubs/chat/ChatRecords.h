#pragma once

#include <variant>

#include "backend/records/ClubRecords.h"

// What the board of a club shows, and in which order. Rules without a screen.
namespace Quorvel {

using ChatRecord = std::variant<ClubDonationRequest, ClubWeeklyStats, ClubChatMessage, GiftBox>;
const std::string& IdOf(const ChatRecord& record);
std::int64_t TimeOf(const ChatRecord& record);

// Who looks at it.
struct ChatReader {
  std::string Id;
  std::int64_t Now = 0;
  bool IsChatEnabled = true, IsReadyForBoardMessages = false;
  std::function<const ClubMemberProfile*(const std::string& userId)> FindMember;
};
std::vector<ChatRecord> FilterChat(const PrivateClubProfile& club, const ChatReader& reader);

// As they stood at the first look of a visit, where what the player can do comes last, right above the line
// in which he types. Later ones follow by their time, and older messages stand above.
class ChatOrder {
 public:
  void Forget() { *this = {}; }
  void Sort(std::vector<ChatRecord>& records, const std::string& readerId);

 private:
  std::map<std::string, std::int64_t> places_;
  std::int64_t oldestMessage_ = 0;  // at the first look; 0 without any
};

// Requests that are done or over go from the club, but not before the player has left the page.
class RequestMemory {
 public:
  void Forget() { requests_.clear(); }
  void Recall(const PrivateClubProfile& club, std::vector<ChatRecord>& records);

 private:
  std::map<std::string, ClubDonationRequest> requests_;
  std::string clubId_;
};

}  // namespace Quorvel
