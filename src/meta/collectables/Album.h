#pragma once

#include <functional>

#include "core/types/Collectables.h"

namespace Quorvel {

struct CollectablesSetting;

// What others ask about the sticker album. An album runs for some weeks; the player has it from a certain
// level on.
namespace Album {

CollectablesSetting& Saved();
const Collectables* Configured();  // none when there is no album
const CollectablesLive* Live();    // none when nothing special holds
// What holds for this kind of pack for a while, in place of its own chances and promises. None mostly.
const CollectablesModel::StickerPack* LivePack(CollectablesModel::CardPack::Kind kind);

// Whether the player's album runs now. Until a server has answered it is enough that it isn't over.
bool HasCurrentCollectablesEvent();
bool IsWithinCollectablesEvent();   // and he has seen it begin
bool CanCacheCollectablesEvent();   // its pictures may be loaded
bool CanShowCollectablesEvent();    // that, and it was explained to him
bool CanGrantStickerPacks();        // or is being explained: the lesson gives the first packs
bool CanStartCollectablesFTUE();    // its lesson may begin
void UnlockCollectablesFromFTUE();  // the lesson has come to it: from now on it is there

bool AreCollectablesComplete();  // each card of each set
bool ClaimConditionFulfilled();  // that, and the album is there

// Stickers that the player has more than once, without the first of each. Rarities without any are absent.
// The action gets the position of each one, in the album and in its set, and how many are spare.
using CardUpdateAction = std::function<void(int set, int card, int spare)>;
OrderedMap<CollectablesModel::Rarity, int> GetDuplicateCardsCountByRarity(
    const CardUpdateAction& cardUpdateAction = {});
int StarsOf(const OrderedMap<CollectablesModel::Rarity, int>& duplicates);

}  // namespace Album
}  // namespace Quorvel
