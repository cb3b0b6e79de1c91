#pragma once

#include "core/types/Bundle.h"
#include "core/types/Collectables.h"

namespace Quorvel {

class Random;

// How many of each sticker a player holds, by set and place.
using HeldStickers = std::vector<std::vector<int>>;
HeldStickers NoStickers(const Collectables& album);

// What whoever gives the pack asks for.
struct PackWishes {
  const CollectablesModel::StickerPack* Live = nullptr;  // other chances and promises
  std::optional<int> SetOverride;                        // all from this set
  std::optional<int> HasNew;                             // so many must be new
};

// Draws the stickers of a pack and adds them to the held ones, so that none comes twice while another one is
// missing and a new one was asked for. Commons come first. "New" means the one that is held least; with a
// full set the player may have it already.
std::vector<DefinedCollectablesPack::Collectable> GetCardsFromPack(const CollectablesModel::CardPack& pack,
                                                                   const Collectables& album,
                                                                   HeldStickers& held, Random& random,
                                                                   const PackWishes& wishes = {});

}  // namespace Quorvel
