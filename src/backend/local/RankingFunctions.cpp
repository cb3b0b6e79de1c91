#include "backend/local/RankingFunctions.h"

#include "backend/AWSCognitoLambda.h"
#include "backend/local/LocalBackend.h"
#include "backend/local/LocalClub.h"
#include "backend/local/LocalTournaments.h"
#include "base/Contains.h"
#include "base/Records.h"

namespace Quorvel {
namespace {

using namespace LocalWorld;

constexpr int World = 3000, Neighbours = 3001;  // groups of people
constexpr int MostListed = 100;

// Which one is asked for: by its shared number, by its kind, or by an id.
std::pair<TournamentTypes, int> AskedFor(const LocalTournaments& mine, const Json& parameters) {
  if (const Json* number = parameters.Find("sharedTournamentId")) {
    const int week = static_cast<int>(number->Int());
    const bool isRun = FromJson<SharedLeagues>(parameters["sharedLeagueId"]) == SharedLeagues::UserEOC;
    return {isRun ? TournamentTypes::UserCrownRun : LocalTournaments::TypeOf(week), week};
  }
  const std::string& id = parameters["leaderboardOrRootId"].Text();
  if (const auto number = ReadLeaderboardPart(id, LeaderboardParts::Tournament))
    return {static_cast<TournamentTypes>(ReadLeaderboardPart(id, LeaderboardParts::Type).value_or(0)),
            *number};
  const auto type = FromJson<TournamentTypes>(parameters["tournamentType"]);
  if (type == TournamentTypes::UserCrownRun) return {type, mine.Run()};
  return {type, LocalTournaments::TypeOf(mine.Week()) == type ? mine.Week() : mine.Week() - 1};
}

FacebookUserProfile& ProfileOf(FacebookUserProfile& player) { return player; }
FacebookUserProfile& ProfileOf(HallOfFameEntry& winner) { return *winner.profile; }

// With the clubs of all who are listed.
template <class Players>
void SendToClubs(const LocalClubs& clubs, Players& players) {
  std::vector<FacebookUserProfile*> all;
  for (auto& player : players) all.push_back(&ProfileOf(player));
  clubs.SendToClubs(all);
}

Json GetLeagueRanking(const Json& parameters, const LocalPlayer& player) {
  const LocalTournaments mine(parameters, player);
  const auto [type, number] = AskedFor(mine, parameters);
  const std::string& id = parameters["leaderboardOrRootId"].Text();
  const int league = ReadLeaderboardPart(id, LeaderboardParts::League).value_or(mine.LeagueIn(number));
  LeagueRankingResult ranking =
      mine.Ranking(type, number, type == TournamentTypes::UserCrownRun ? 0 : league);
  const auto limit = static_cast<std::size_t>(std::max<std::int64_t>(0, parameters["limit"].Int(100)));
  if (ranking.topRanks.size() > limit) ranking.topRanks.resize(limit);
  SendToClubs(LocalClubs(parameters, player), ranking.topRanks);
  return LocalBackend::Answer(ToJson(ranking));
}

Json GetHallOfFame(const Json& parameters, const LocalPlayer& player) {
  auto winners = LocalTournaments(parameters, player).HallOfFame();
  SendToClubs(LocalClubs(parameters, player), winners);
  return LocalBackend::Answer(ToJson(winners));
}

Json ChooseHallOfFameTitle(const Json& parameters, const LocalPlayer& player) {
  LocalTournaments mine(parameters, player);
  const std::string& id = parameters["leaderboardId"].Text();
  if (!Contains(mine.State.won, id))
    return LocalBackend::Refuse(ErrorCodes::genericTournamentError, "TournamentError",
                                "Somebody else has won.");
  mine.State.titles[id] = FromJson<RoyalTitle>(parameters["royalTitle"]);
  mine.Save();
  for (const HallOfFameEntry& entry : mine.HallOfFame()) {
    if (entry.leaderboardId == id) return LocalBackend::Answer(ToJson(entry));
  }
  return LocalBackend::Answer(
      ToJson(HallOfFameEntry{.royalTitle = mine.State.titles[id], .leaderboardId = id}));
}

Json GetRanking(const Json& parameters, const LocalPlayer& player) {
  const LocalClubs clubs(parameters, player);
  Json items = Json::MakeList();
  int ownRank = -1;
  if (parameters["type"].Int() == static_cast<int>(RankingTypes::Clubs)) {
    std::vector<BasicClubProfile> all;
    for (int club = 0; club < LocalClubs::Count(); ++club) all.push_back(clubs.Basic(club));
    if (clubs.State.club == LocalClubs::OwnClub) all.push_back(clubs.Basic(LocalClubs::OwnClub));
    std::ranges::stable_sort(all, std::greater(), &BasicClubProfile::clubScore);
    for (int i = 0; i < std::ssize(all); ++i) {
      if (clubs.IsInClub() && all[static_cast<std::size_t>(i)].clubId == LocalClubs::IdOf(*clubs.State.club))
        ownRank = i;
    }
    items = ToJson(all);
  } else {
    const int group = parameters["zone"].Int() == static_cast<int>(RankingZones::Local) ? Neighbours : World;
    std::vector<FacebookUserProfile> all;
    for (int seat = 0; seat < MostListed; ++seat)
      Fill(all.emplace_back(), PersonAt(group, seat, group == World ? 110 : 90, clubs.Now));
    std::ranges::stable_sort(all, std::greater(), &FacebookUserProfile::levelIndex);
    // Behind the last one of the list there are many more.
    const auto better =
        std::ranges::count_if(all, [&](const auto& one) { return one.levelIndex > clubs.PlayerLevelIndex; });
    ownRank =
        better < MostListed ? static_cast<int>(better) : MostListed + 900 / (1 + clubs.PlayerLevelIndex);
    SendToClubs(clubs, all);
    items = ToJson(all);
  }
  Json result;
  result.Set("ownRank", ownRank);
  result.Set("items", std::move(items));
  return LocalBackend::Answer(std::move(result));
}

}  // namespace

void OfferRankingFunctions(LocalBackend& backend) {
  backend.Offer("GetLeagueRanking", GetLeagueRanking);
  backend.Offer("GetHallOfFame", GetHallOfFame);
  backend.Offer("ChooseHallOfFameTitle", ChooseHallOfFameTitle);
  backend.Offer("GetRanking", GetRanking);
}

}  // namespace Quorvel
