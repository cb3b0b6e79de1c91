#pragma once

#include <span>

#include "backend/records/TournamentRecords.h"
#include "core/types/Bundle.h"

// Who stands where in a tournament, and what that brings.
namespace Quorvel {

class GameConfigurationWrapper;

// The players of a fetched leaderboard in their order, and the player among them, as he looks now. A copy:
// what was fetched stays as it came.
std::vector<LeagueUserProfile> RankPlayers(const LeagueRankingResult& leaderboard, LeagueUserProfile me);

// What rankings show for a rank; none where there is nothing, or nothing to show.
std::optional<Bundle> RewardOfRank(const GameConfigurationWrapper& configuration,
                                   const LeagueDefinition& league, int rank);
// What a band of ranks brings, with its gold counted out.
std::optional<Bundle> PrizeOf(const GameConfigurationWrapper& configuration, const RankData& band);

// A reward of one good that needs no chest is shown as that good. None: it is a chest.
using SingleGood = std::optional<std::pair<GoodTypes, int>>;
SingleGood GoodWithoutChest(const Bundle& reward, std::span<const GoodTypes> goodsWithoutChest);
inline constexpr GoodTypes WeeklyGoodsWithoutChest[] = {
    GoodTypes::Gold, GoodTypes::FreePlay, GoodTypes::Wildcard, GoodTypes::Undo, GoodTypes::CardDraw};
inline constexpr GoodTypes CrownRunGoodsWithoutChest[] = {GoodTypes::Diamond};

// 1 for those who move up a league, -1 for those who move down.
int MovementOf(const LeagueDefinition& league, int rank);

}  // namespace Quorvel
