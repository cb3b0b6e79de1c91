/*
 * Checks what a club's chat shows and in which order, how clubs on offer are ordered, and what one
 * member may do to another. The Board tests fill Club in memory, turn it into records with
 * FilterChat, and hand those to ChatOrder or RequestMemory. These two, like ClubOrder, carry state
 * from call to call, so repeated calls on one object play a single visit and the order of steps
 * matters. Results are mostly compared as ids in sequence, so a wrong position fails just like a
 * missing record.
 */
#include <gtest/gtest.h>

#include "base/Random.h"
#include "meta/clubs/chat/ChatRecords.h"
#include "meta/clubs/page/JoinTab.h"
#include "meta/clubs/page/MemberRows.h"
#include "tests/kit/game/TestPlayer.h"

using namespace Quorvel;

namespace {

// A fixed clock, so that the limits at now - 1 and now + 1 do not depend on when the test runs.
constexpr std::int64_t now = 1'700'000'000'000;

std::vector<std::string> IdsOf(const std::vector<ChatRecord>& records) {
  std::vector<std::string> ids;
  for (const ChatRecord& record : records) ids.push_back(IdOf(record));
  return ids;
}

// Members are "ann", "ben" and "me".
struct Board : testing::Test {
  Board() {
    for (const char* id : {"ann", "ben", "me"}) Club.clubMembers.emplace_back().userId = id;
    Reader = {
        .Id = "me", .Now = now, .FindMember = [this](const std::string& id) -> const ClubMemberProfile* {
          // Looks in Club at each call, so members that a test adds or removes later count at
          // once.
          const auto found = std::ranges::find(Club.clubMembers, id, &ClubMemberProfile::userId);
          return found == Club.clubMembers.end() ? nullptr : &*found;
        }};
  }
  // The reference is meant for use in the same statement, as adding another message may move the
  // elements.
  ClubChatMessage& Say(const std::string& id, const std::string& owner, std::int64_t time) {
    return Club.chatMessages.emplace_back(ClubChatMessage{
        .messageId = id, .ownerId = owner, .timestamp = time, .ownerType = ClubChatMessageOwnerType::user});
  }
  // Two contributions fill a request, so {"x"} leaves it open and {"x", "y"} makes it full.
  ClubDonationRequest& Ask(const std::string& id, const std::string& owner, std::int64_t time) {
    return Club.donationRequests.emplace_back(ClubDonationRequest{
        .requestId = id, .cognitoId = owner, .requestTimestamp = time, .maxContributions = 2});
  }
  using Names = std::vector<std::string>;

  PrivateClubProfile Club;
  ChatReader Reader;
};

TEST_F(Board, HidesWhatNobodyShouldReadOrCanUse) {
  Say("fine", "ann", 1);
  // Neither flagger is the reader: two flags hide a message from others too, while the reader's
  // own single flag is enough below.
  Say("flagged by two", "ann", 2).flaggers = {"ben", "joe"};
  Say("flagged by me", "ann", 3).flaggers = {"me"};
  Say("of a troublemaker", "ben", 4);
  // Index 1 is "ben". His message has no flags itself and is hidden because of this count.
  Club.clubMembers[1].chatFlagCount = 3;
  Ask("open", "ann", 5);
  Ask("full", "ann", 6).contributions = {"x", "y"};
  Ask("of a stranger", "joe", 7);
  Club.giftBoxes = {{.id = "over", .availableUntilTimestamp = now - 1, .allowedClaimers = {{"me", false}}},
                    {.id = "not for me", .availableUntilTimestamp = now + 1},
                    {.id = "gift", .availableUntilTimestamp = now + 1, .allowedClaimers = {{"me", false}}}};
  Club.weeklyStats.push_back({.messageId = "week of those who left"});
  // FilterChat does not sort by time: "open" from 5 comes before "fine" from 1.
  EXPECT_EQ(IdsOf(FilterChat(Club, Reader)), (Names{"open", "fine", "gift"}));
  Reader.IsChatEnabled = false;
  EXPECT_EQ(IdsOf(FilterChat(Club, Reader)), (Names{"open", "gift"}));
}

TEST_F(Board, PutsWhatThePlayerCanDoLastAndKeepsItsOrderForTheVisit) {
  Ask("help", "ann", 10);
  Say("late", "ann", 30);
  Say("early", "ben", 20);
  ChatOrder order;
  auto records = FilterChat(Club, Reader);
  order.Sort(records, "me");
  // "help" is the oldest at 10 but comes last, since the player can still contribute; the others
  // go by time, 20 before 30.
  EXPECT_EQ(IdsOf(records), (Names{"early", "late", "help"}));

  Club.donationRequests[0].contributions = {"me"};  // it needs no help any more, and stays where it is
  Say("new", "ben", now);
  records = FilterChat(Club, Reader);
  order.Sort(records, "me");
  EXPECT_EQ(IdsOf(records), (Names{"early", "late", "help", "new"}));

  Say("weeks ago", "ann", 1);  // the full board has room again
  records = FilterChat(Club, Reader);
  order.Sort(records, "me");
  // A record seen for the first time is not simply appended: with time 1 it goes to the top.
  EXPECT_EQ(IdsOf(records), (Names{"weeks ago", "early", "late", "help", "new"}));
}

TEST_F(Board, RemembersARequestThatIsDoneUntilTheVisitEnds) {
  Ask("first", "ann", 10);
  RequestMemory memory;
  auto records = FilterChat(Club, Reader);
  memory.Recall(Club, records);
  // Now 2 of 2, so FilterChat drops the request and only Recall can bring it back, behind
  // "second".
  Club.donationRequests[0].contributions = {"me", "ben"};
  Ask("second", "ann", 20);
  records = FilterChat(Club, Reader);
  memory.Recall(Club, records);
  EXPECT_EQ(IdsOf(records), (Names{"second", "first"}));
  const auto& first = std::get<ClubDonationRequest>(records[1]);
  // It was remembered with no contributions, so Recall must have refreshed it from Club.
  EXPECT_EQ(first.contributions.size(), 2u);
  EXPECT_TRUE(first.expired) << "its owner asks again";
  // Club still holds the full request, but without the memory nothing adds it again.
  memory.Forget();
  records = FilterChat(Club, Reader);
  memory.Recall(Club, records);
  EXPECT_EQ(IdsOf(records), Names{"second"});
}

TEST_F(Board, ARequestThatItNoLongerShowsIsOverUnlessItWasFull) {
  for (const char* id : {"forgotten", "full", "of somebody who left", "kept"}) Ask(id, id, 10);
  Club.donationRequests[1].contributions = {"x"};
  // Owners have to be members, or FilterChat would leave their requests out from the start.
  for (const ClubDonationRequest& request : Club.donationRequests)
    Club.clubMembers.emplace_back().userId = request.cognitoId;
  RequestMemory memory;
  // Plays one refresh and returns the ids marked expired. All four requests must still be there,
  // whether filtered from Club or recalled.
  const auto overOnes = [&] {
    auto records = FilterChat(Club, Reader);
    memory.Recall(Club, records);
    Names over;
    for (const ChatRecord& record : records) {
      if (std::get<ClubDonationRequest>(record).expired) over.push_back(IdOf(record));
    }
    EXPECT_EQ(records.size(), 4u);
    return over;
  };
  EXPECT_EQ(overOnes(), Names{});
  const PrivateClubProfile before = Club;
  Club.donationRequests[1].contributions = {"x", "y"};
  // This call lets the memory see "full" at 2 of 2 before it is erased; otherwise it would last
  // have been seen at 1 of 2.
  EXPECT_EQ(overOnes(), Names{});
  std::erase_if(Club.clubMembers, [](const auto& member) { return member.userId == "of somebody who left"; });
  // Removes "forgotten" and "full". The request of the member who left stays in Club, but is
  // filtered out for lack of its owner.
  Club.donationRequests.erase(Club.donationRequests.begin(), Club.donationRequests.begin() + 2);
  EXPECT_EQ(overOnes(), (Names{"forgotten", "of somebody who left"}));
  Club = before;  // they were missing from one answer
  EXPECT_EQ(overOnes(), Names{});
}

TEST(Proposals, KeepTheirOrderForAVisitAndShowFullClubsLast) {
  std::vector<BasicClubProfile> clubs(6);
  for (int i = 0; i < 6; ++i)
    clubs[static_cast<std::size_t>(i)] = {
        .clubId = fmt::format("{}", i), .clubMembersCount = i == 0 ? 50 : 10, .clubMaxMembers = 50};
  ClubOrder order;
  // Ids are one character long, so a position in the text is a position in the list.
  const auto ids = [&](const std::vector<BasicClubProfile>& sorted) {
    std::string text;
    for (const BasicClubProfile& club : sorted) text += club.clubId;
    return text;
  };
  const std::string first = ids(order.Sort(clubs));
  // Only the place of the full club, 50 of 50, is fixed; the order of the five open ones is left
  // open.
  EXPECT_EQ(first.back(), '0');
  EXPECT_EQ(ids(order.Sort(clubs)), first);
  clubs.push_back({.clubId = "7", .clubMaxMembers = 50});
  std::string grown = first;
  // A new club goes behind the five known open ones and before the full one: "314250" would become
  // "3142570".
  grown.insert(5, "7");
  EXPECT_EQ(ids(order.Sort(clubs)), grown);
  // One that went and comes back is new again.
  const std::string gone = grown.substr(0, 1);
  const auto left = std::ranges::find(clubs, gone, &BasicClubProfile::clubId);
  // Copied first, because erasing invalidates the iterator.
  const BasicClubProfile back = *left;
  clubs.erase(left);
  EXPECT_EQ(ids(order.Sort(clubs)), grown.substr(1));
  clubs.push_back(back);
  // From "3142570", club "3" leaves and returns behind "7": "14257" + "3" + "0".
  EXPECT_EQ(ids(order.Sort(clubs)), grown.substr(1, 5) + gone + "0");
}

TEST(Members, MayDoToOthersWhatTheirRoleAllows) {
  const TestPlayer player;
  using enum ClubMemberState;
  struct Case {
    ClubMemberState Mine, Other;
    bool CanKick, CanPromote, CanDemote;
  };
  // Each row gives the acting role first, then the other's. A coleader has rights over plain
  // members only, and promoting applies to members, demoting to coleaders.
  for (const Case& one :
       {Case{leader, coleader, true, false, true}, Case{leader, member, true, true, false},
        Case{coleader, leader, false, false, false}, Case{coleader, coleader, false, false, false},
        Case{coleader, member, true, true, false}, Case{member, member, false, false, false}}) {
    ClubMemberProfile other;
    other.userId = "other";
    other.state = one.Other;
    const MemberRights rights = RightsOver(other, one.Mine);
    EXPECT_EQ(std::tuple(rights.CanKick, rights.CanPromote, rights.CanDemote),
              std::tuple(one.CanKick, one.CanPromote, one.CanDemote))
        << NameOf(one.Mine) << " and " << NameOf(one.Other);
  }
}

}  // namespace
