#pragma once

#include <optional>

#include "core/types/Collectables.h"

namespace Quorvel {

struct Bundle;
struct CollectablesSetting;

// What stickers, sets and whole albums bring. Gold follows from what levels cost where the player stands.
namespace AlbumRewards {
using Goods = OrderedMap<GoodTypes, int>;

// As the configuration has them, with their gold.
Goods CompletionOf(const Collectables::Set& set);
Goods CompletionOf(const Collectables& album);

// What the end of an album changes; none where it changes nothing.
const CollectablesLive::End* GetCollectablesLiveEnd(int albumId);
std::optional<Goods> GetCollectablesLiveEndRewards(const CollectablesSetting& album);  // for what was found
std::optional<Goods> GetSetCompletionReward(const CollectablesSetting& album, int set);
std::optional<Goods> GetOverallCompletionEndRewards(const CollectablesSetting& album);

// What counts for the player now. A quest that exchanges the rewards of sets goes first, then the end of the
// album, then what was saved with it.
Goods RewardOfSet(const CollectablesSetting& album, int set);
Goods GetStickerAlbumCompletionOverallRewards(const CollectablesSetting& album);
int GoldOfWholeAlbum(const CollectablesSetting& album);  // among these
std::optional<Bundle> GetMESetFinishReward(int set);

}  // namespace AlbumRewards
}  // namespace Quorvel
