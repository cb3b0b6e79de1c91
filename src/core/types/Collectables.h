#pragma once

#include <cstdint>

#include "core/types/CardPack.h"
#include "core/types/GoodTypes.h"
#include "core/types/Ranges.h"

namespace Quorvel {

// A theme of the album: a page of stickers.
struct CollectablesSet : CollectablesModel::BaseSet {
  int goldRewardMultiplier = 0;  // of a level's entry cost
  OrderedMap<GoodTypes, int> completionReward;
};

// A sticker album as it is configured. It runs for some weeks, then another one begins.
struct Collectables {
  using Set = CollectablesSet;
  using Kind = CollectablesModel::CardPack::Kind;
  using Weights = OrderedMap<CollectablesModel::Rarity, int>;

  int id = 0;
  std::int64_t startDate = 0, endDate = 0;  // UTC milliseconds
  int eventMotivesId = 0;                   // which pictures it has
  int recycleTargetStars = 0;               // so many stars of spare stickers make a free play
  int goldRewardMultiplier = 0;             // of a level's entry cost, for the whole album
  OrderedMap<Kind, Weights> probabilities;  // of the stickers in a pack
  std::vector<CollectablesModel::CardPack> overallRewardPacks;  // what each kind of pack holds
  std::vector<Set> sets;
  OrderedMap<GoodTypes, int> overallCompletionReward, eventEndReward;
};

// What holds for a while, or for the end of some albums.
struct CollectablesLive {
  struct End {
    std::vector<Range> albumId;                                     // for which ones; without any for none
    OrderedMap<CollectablesModel::Rarity, float> kindDollarReward;  // for each sticker that was found
    int goldRewardMultiplier = 0;
    std::vector<std::string> setBundleRewards;  // by set
  };
  std::vector<End> end;  // the last one that fits counts
  std::vector<CollectablesModel::StickerPack> stickerPacks;
};

}  // namespace Quorvel
