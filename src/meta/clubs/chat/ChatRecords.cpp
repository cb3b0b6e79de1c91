/*
 * Picks which records of a club a reader sees and in what order. FilterChat gathers the four kinds
 * through IsShown, RequestMemory::Recall puts back requests that were listed earlier and have
 * dropped out, and ChatOrder::Sort arranges the list. Recall takes the requests in its list as the
 * ones still shown, so it belongs after the filter; sorting last gives the recalled ones their
 * places.
 */
#include "meta/clubs/chat/ChatRecords.h"

#include "base/Contains.h"

namespace Quorvel {
namespace {

using enum ClubSystemChatMessageType;

// Some can still help, or claim.
int PriorityOf(const ChatRecord& record, const std::string& readerId) {
  // Higher numbers stand further down in the first Sort: gift boxes to claim at 2, above them
  // requests to help at 1, then the rest at 0.
  if (const auto* request = std::get_if<ClubDonationRequest>(&record)) {
    const bool isOpen = std::ssize(request->contributions) < request->maxContributions;
    return isOpen && !Contains(request->contributions, readerId) ? 1 : 0;
  }
  if (const auto* box = std::get_if<GiftBox>(&record)) {
    const bool* isClaimed = box->allowedClaimers.Find(readerId);
    return isClaimed && !*isClaimed ? 2 : 0;
  }
  return 0;
}

bool IsMessage(const ChatRecord& record) { return std::holds_alternative<ClubChatMessage>(record); }

struct IsShown {
  const ChatReader& Reader;
  const ClubMemberProfile* Member(const std::string& id) const { return Reader.FindMember(id); }
  template <class T>
  bool IsMember(const std::optional<T>& user) const {
    return user && Member(user->id);
  }

  bool operator()(const ClubDonationRequest& request) const {
    return !request.expired && std::ssize(request.contributions) < request.maxContributions &&
           Member(request.cognitoId);
  }
  bool operator()(const ClubWeeklyStats& stats) const {
    return IsMember(stats.topDonator) || IsMember(stats.topPlayer);
  }
  bool operator()(const GiftBox& box) const {
    return box.availableUntilTimestamp >= Reader.Now &&
           (box.allowedClaimers.Contains(Reader.Id) || box.gifter.id == Reader.Id);
  }
  bool operator()(const ClubChatMessage& message) const {
    if (message.ownerType == ClubChatMessageOwnerType::user) {
      // One flag hides a message from whoever set it, a second from everybody. An author with more
      // than 2 flags is hidden too, but one who is no longer a member has no count here and stays
      // readable.
      if (!Reader.IsChatEnabled || message.flaggers.size() > 1 || Contains(message.flaggers, Reader.Id))
        return false;
      const ClubMemberProfile* owner = Member(message.ownerId);
      return !owner || owner->chatFlagCount <= 2;
    }
    if (message.type == completeChapter || message.type == completeEvent)
      return Reader.IsReadyForBoardMessages;
    const auto& chest = message.clubChestData;
    if (message.type != ClubSystemChatMessageType::chest || !chest ||
        chest->type != ClubChestMessageType::topMembers)
      return true;
    // Tier 0 of 3 is dropped and tier 0 of 0 is kept, but without users the message is dropped in
    // either case.
    return (chest->tier != 0 || chest->totalTiers == 0) && !message.users.empty();
  }
};

}  // namespace

const std::string& IdOf(const ChatRecord& record) {
  return std::visit([](const auto& one) -> const std::string& { return one.Id(); }, record);
}
std::int64_t TimeOf(const ChatRecord& record) {
  return std::visit([](const auto& one) { return one.Timestamp(); }, record);
}

std::vector<ChatRecord> FilterChat(const PrivateClubProfile& club, const ChatReader& reader) {
  std::vector<ChatRecord> shown;
  const auto add = [&](const auto& records) {
    std::ranges::copy_if(records, std::back_inserter(shown), IsShown{reader});
  };
  add(club.donationRequests);
  add(club.weeklyStats);
  add(club.chatMessages);
  add(club.giftBoxes);
  return shown;
}

void ChatOrder::Sort(std::vector<ChatRecord>& records, const std::string& readerId) {
  // The first list with records fixes the places; later calls keep them, so a row doesn't jump
  // when the reader helps or claims.
  if (places_.empty()) {
    std::ranges::stable_sort(records, {}, [&](const ChatRecord& record) {
      return std::pair(PriorityOf(record, readerId), TimeOf(record));
    });
    for (const ChatRecord& record : records) {
      places_.emplace(IdOf(record), std::ssize(places_));
      // Messages all have priority 0 and so stand by time; the first one met is the oldest.
      if (oldestMessage_ == 0 && IsMessage(record)) oldestMessage_ = TimeOf(record);
    }
    return;
  }
  // Places are small numbers and times large ones, so those that came later stand below. Where a full board
  // has room again, it brings back older messages: they get places above all others.
  std::ranges::stable_sort(records, {}, [&](const ChatRecord& record) {
    const auto place = places_.find(IdOf(record));
    if (place != places_.end()) return place->second;
    const std::int64_t time = TimeOf(record);
    // With the oldest at 5000, a message from 4000 gets -1000 and stands above place 0, while one
    // from 6000 stands below the places.
    return IsMessage(record) && time < oldestMessage_ ? time - oldestMessage_ : time;
  });
}

void RequestMemory::Recall(const PrivateClubProfile& club, std::vector<ChatRecord>& records) {
  // The exchange stores the new id and compares the old one, so a change of club empties the
  // memory.
  if (std::exchange(clubId_, club.clubId) != club.clubId) requests_.clear();
  std::set<std::string> shown;
  for (const ChatRecord& record : records) {
    if (const auto* request = std::get_if<ClubDonationRequest>(&record)) {
      requests_[request->requestId] = *request;
      shown.insert(request->requestId);
    }
  }
  for (auto& [id, request] : requests_) {
    if (shown.contains(id)) continue;
    // The club's own record knows who has helped since.
    const auto known = std::ranges::find(club.donationRequests, id, &ClubDonationRequest::requestId);
    if (known != club.donationRequests.end()) request = *known;
    // Where others could still have helped, its time is over, or whoever asked has left.
    const bool isFull = std::ssize(request.contributions) >= request.maxContributions;
    // A request with 5 of 5 helpers comes back unexpired, unless it was marked already or the same
    // player has another that isn't expired.
    request.expired =
        request.expired || !isFull || std::ranges::any_of(club.donationRequests, [&](const auto& other) {
          return other.cognitoId == request.cognitoId && other.requestId != id && !other.expired;
        });
    records.push_back(request);
  }
}

}  // namespace Quorvel
