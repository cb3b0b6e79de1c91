#include "meta/tournaments/Ranking.h"

#include "base/Contains.h"
#include "framework/config/GameConfiguration.h"
#include "player/Bundles.h"

namespace Quorvel {

std::vector<LeagueUserProfile> RankPlayers(const LeagueRankingResult& leaderboard, LeagueUserProfile me) {
  std::vector<LeagueUserProfile> players = leaderboard.topRanks;
  const LeagueUserProfile& own = leaderboard.ownEntry;
  const auto number = [&players] {
    for (std::size_t i = 0; i < players.size(); ++i) players[i].rank = static_cast<int>(i);
  };
  if (own.rank >= std::ssize(players)) {
    me.score = own.score;
    me.rank = own.rank;
    const auto inList = std::ranges::find_if(players, &LeagueUserProfile::isOwn);
    if (inList == players.end()) {  // far behind the last one of the list
      number();
      players.push_back(std::move(me));
      return players;
    }
    *inList = std::move(me);
  }
  std::ranges::stable_sort(players, [](const LeagueUserProfile& a, const LeagueUserProfile& b) {
    return std::pair(a.score, a.isOwn) > std::pair(b.score, b.isOwn);
  });
  number();
  return players;
}

std::optional<Bundle> RewardOfRank(const GameConfigurationWrapper& configuration,
                                   const LeagueDefinition& league, int rank) {
  const RankData* band = league.GetRankData(rank);
  return band && band->isRewardVisibleInRankings ? PrizeOf(configuration, *band) : std::nullopt;
}

std::optional<Bundle> PrizeOf(const GameConfigurationWrapper& configuration, const RankData& band) {
  const auto bundle = band.bundleId.empty() ? nullptr : configuration.GetBundleById(band.bundleId);
  if (!bundle) return std::nullopt;
  return AmountOf(*bundle, GoodTypes::Gold) != 0 ? CopyOf(*bundle) : UpdatedGoldCopy(*bundle, 1);
}

SingleGood GoodWithoutChest(const Bundle& reward, std::span<const GoodTypes> goodsWithoutChest) {
  const GoodList shown = ShownGoods(reward);
  const auto* good = shown.size() == 1 ? std::get_if<GoodTypes>(&shown.front().first) : nullptr;
  if (!good || !Contains(goodsWithoutChest, *good)) return std::nullopt;
  return std::pair(*good, shown.front().second);
}

int MovementOf(const LeagueDefinition& league, int rank) {
  if (rank < league.promotionRanks) return 1;
  return rank >= league.playersPerDivision - league.relegationRanks ? -1 : 0;
}

}  // namespace Quorvel
