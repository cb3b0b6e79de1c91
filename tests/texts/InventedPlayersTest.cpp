#include "backend/local/LocalBackend.h"
#include "backend/local/LocalClub.h"
#include "tests/backend/OtherPlayers.h"
#include "tests/kit/WhatShips.h"

using namespace Quorvel;
using namespace Quorvel::LocalWorld;

// The players of assets/config/localWorld.json. A program reads that once, so they have no place among the
// tests of backend.
namespace {

struct InventedPlayers : WhatShips, OtherPlayers {};

// In each club of the world, for a week.
TEST_F(InventedPlayers, MembersDontContradictThemselves) {
  for (int number = 0; number < LocalClubs::Count(); ++number) {
    Json data = Json::MakeObject();
    const LocalPlayer player{"me", data};
    Now = StartOfWeek(2901) - 6 * Day;
    LocalClubs({}, player).Join(number, ClubMemberState::member);
    Now += 10 * Minute;
    const Own first = LocalClubs({}, player).Own();
    std::set<std::string> said;
    for (const ClubChatMessage& message : first->chatMessages) {
      const bool isNew = said.insert(message.message).second;
      EXPECT_TRUE(isNew || message.ownerId.empty()) << message.message;
    }

    Now += 20 * Minute;
    int back = 0;
    for (const ClubMemberProfile& member : LocalClubs({}, player).Own()->clubMembers) {
      const auto before = std::ranges::find(first->clubMembers, member.userId, &ClubMemberProfile::userId);
      back += before != first->clubMembers.end() && member.lastUpdateAt < before->lastUpdateAt;
    }
    EXPECT_LE(back, 1) << "last here";

    Now = StartOfWeek(2901) - 1;
    const Own sunday = LocalClubs({}, player).Own();
    Now += 8 * Hour;
    const ClubWeeklyStats stats = LocalClubs({}, player).Own()->weeklyStats.at(0);
    const int most =
        std::ranges::max(sunday->clubMembers, {}, &ClubMemberProfile::weeklyDonations).weeklyDonations;
    EXPECT_EQ(stats.topDonator->value, most) << "of the list";

    LocalClubs helper({}, player);
    for (int i = 0; i <= most; ++i) helper.State.done[fmt::format("request-{}", i)] = StartOfWeek(2901) - Day;
    helper.Save();
    EXPECT_EQ(LocalClubs({}, player).Own()->weeklyStats.at(0).topDonator->id, "me");
  }
}

}  // namespace
