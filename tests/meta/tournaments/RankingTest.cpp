#include <gtest/gtest.h>

#include "framework/config/GameConfiguration.h"
#include "meta/tournaments/CrownRunPopups.h"
#include "meta/tournaments/Ranking.h"

using namespace Quorvel;

namespace {

LeagueUserProfile Player(const std::string& id, int score, bool isOwn = false) {
  LeagueUserProfile player;
  player.userId = id;
  player.score = score;
  player.isOwn = isOwn;
  return player;
}

std::string Order(const std::vector<LeagueUserProfile>& players) {
  std::string order;
  for (const LeagueUserProfile& player : players) order += fmt::format("{}:{} ", player.userId, player.rank);
  return order;
}

TEST(Ranking, ThePlayerStandsWhereHisPointsPutHim) {
  struct Case {
    const char* Name;
    std::vector<LeagueUserProfile> List;
    int OwnRank, OwnScore;
    const char* Order;
  };
  const Case cases[] = {
      {"before others with as many points",
       {Player("a", 9), Player("b", 5), Player("me", 5, true)},
       2,
       5,
       "a:0 me:1 b:2 "},
      {"others keep the order of the servers",
       {Player("a", 5), Player("b", 5), Player("c", 5)},
       -1,
       0,
       "a:0 b:1 c:2 "},
      {"far behind the last one", {Player("a", 9), Player("b", 5)}, 150, 1, "a:0 b:1 me:150 "},
      {"with another rank than his entry", {Player("a", 9), Player("old", 1, true)}, 150, 20, "me:0 a:1 "}};
  for (const Case& c : cases) {
    SCOPED_TRACE(c.Name);
    LeagueRankingResult leaderboard{.topRanks = c.List};
    leaderboard.ownEntry.rank = c.OwnRank;
    leaderboard.ownEntry.score = c.OwnScore;
    const std::string before = Order(leaderboard.topRanks);
    for (int time = 0; time < 2; ++time)
      EXPECT_EQ(Order(RankPlayers(leaderboard, Player("me", 0, true))), c.Order)
          << "also when it is opened again";
    EXPECT_EQ(Order(leaderboard.topRanks), before);
  }
}

TEST(Ranking, WhomTheServersLeaveOutHasNoRank) {
  for (const char* answer :
       {R"({"topRanks":[{"rank":0}]})", R"({"ownEntry":null})", R"({"ownEntry":{"rank":-1}})"})
    EXPECT_EQ(FromJson<LeagueRankingResult>(*Json::Parse(answer), {.FromServer = true}).ownEntry.rank, -1)
        << answer;
}

TEST(Ranking, OneGoodAloneNeedsNoChest) {
  const auto single = [](OrderedMap<GoodTypes, int> goods, std::span<const GoodTypes> shown) {
    const SingleGood good = GoodWithoutChest({.goods = std::move(goods)}, shown);
    return good ? fmt::format("{} {}", NameOf(good->first), good->second) : "chest";
  };
  using enum GoodTypes;
  EXPECT_EQ(single({{Gold, 200}}, WeeklyGoodsWithoutChest), "Gold 200");
  EXPECT_EQ(single({{Gold, 0}, {FreePlay, 3}}, WeeklyGoodsWithoutChest), "FreePlay 3");
  EXPECT_EQ(single({{Gold, 200}, {Wildcard, 1}}, WeeklyGoodsWithoutChest), "chest");
  EXPECT_EQ(single({{Diamond, 50}}, WeeklyGoodsWithoutChest), "chest");
  EXPECT_EQ(single({{Diamond, 50}}, CrownRunGoodsWithoutChest), "Diamond 50");
  EXPECT_EQ(single({{Gold, 200}}, CrownRunGoodsWithoutChest), "chest");
}

TEST(Ranking, RanksReadFromOne) {
  EXPECT_EQ(TextOfRanks({{0, 0}}), "1");
  EXPECT_EQ(TextOfRanks({{3, 9}}), "4 - 10");
  EXPECT_EQ(TextOfRanks({{10, std::nullopt}}), "11+");
  const LeagueDefinition league{.playersPerDivision = 20, .promotionRanks = 3, .relegationRanks = 5};
  for (const auto& [rank, movement] : {std::pair(0, 1), {2, 1}, {3, 0}, {14, 0}, {15, -1}, {40, -1}})
    EXPECT_EQ(MovementOf(league, rank), movement) << rank;
}

}  // namespace
