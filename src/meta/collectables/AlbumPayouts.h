#pragma once

#include <optional>

#include "core/types/Bundle.h"
#include "core/types/Collectables.h"

namespace Quorvel {

// Everything that the player takes out of his album. It is in the wallet when these return; screens only show
// it.
namespace AlbumPayouts {

bool SetCanBeRewarded(int set);  // complete, and nobody took its reward
bool CanRewardAnySet();
bool CanRewardFullBook();

// None when there is nothing to take.
std::optional<OrderedMap<GoodTypes, int>> ClaimSet(int set);
std::optional<int> ClaimFullBook();  // gold

// The free pack with which a new album begins, once for each album.
std::optional<Bundle> ClaimFirstPack();

// Turns all spare stickers into stars and these into free plays; the rest waits for the next time.
struct Recycling {
  OrderedMap<CollectablesModel::Rarity, int> Spares;
  int Stars = 0;  // of the spare ones
  int Before = 0, After = 0, Target = 0;
  int FreePlays = 0;
};
Recycling Recycle();

}  // namespace AlbumPayouts
}  // namespace Quorvel
