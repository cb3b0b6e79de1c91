#pragma once

#include "sdk/analytics/records/Record.h"
#include "sdk/analytics/records/Shared.h"

// Items that only one player has.
namespace kl::analytics::event {

CHOICES(UniquePlayerItemChangeType, Unchanged, Create, Update, Delete)
CHOICES(NpcChangeType, Unchanged, Created, Updated, Deleted)
CHOICES(UpiGameplayOutcomeType, Win, Lose, Draw, Quit, Close)
CHOICES(UpiPvpOutcome, Win, Lose, Draw, Quit, Interrupted)
NESTED(UniquePlayerItemResource, (std::string, resourceType), (Maybe<std::string>, resourceSubtype),
       (std::int32_t, balance))
NESTED(UniquePlayerItem, (UUID, upiUUID), (Maybe<std::string>, upiType), (Maybe<std::string>, upiSubtype),
       (Maybe<std::int32_t>, level), (Given<List<UniquePlayerItemResource>>, resources),
       (Given<Dictionary<std::int32_t>>, stats), (Given<Dictionary<std::string>>, properties))
NESTED(UniquePlayerItemUsage, (UUID, upiUUID), (UniquePlayerItemChangeType, changeType),
       (Maybe<UniquePlayerItem>, initialState), (Maybe<UniquePlayerItem>, newState))
NESTED(Npc, (std::string, npcType), (Maybe<std::string>, npcSubType), (Maybe<std::int32_t>, npcLevel),
       (Given<List<UniquePlayerItemResource>>, npcResources), (Given<Dictionary<std::int32_t>>, npcStats),
       (Given<Dictionary<std::string>>, npcProperties))
NESTED(NpcUsage, (NpcChangeType, npcChangeType), (Maybe<Npc>, initialState), (Maybe<Npc>, newState))
FULL_EVENT(UpiInventory, 1253, (List<UniquePlayerItem>, inventory))
FULL_EVENT(UpiManage, 1254, (List<UniquePlayerItemUsage>, involvedUniquePlayerItems),
           (Maybe<UUID>, itemActionUUID), (Maybe<PlayerState>, playerState))
FULL_EVENT(UpiGameplayEpisode, 1252, (List<UniquePlayerItemUsage>, usedUniquePlayerItems),
           (Maybe<std::int32_t>, durationMs), (Maybe<UpiGameplayOutcomeType>, outcome),
           (Maybe<UUID>, itemActionUUID), (Maybe<PlayerState>, playerState))
FULL_EVENT(UpiPvpPlayer, 1255, (std::int64_t, requestEpochMs), (Maybe<UUID>, UpiPvpMatchUUID),
           (Maybe<UpiPvpOutcome>, outcome), (List<UniquePlayerItemUsage>, usedUniquePlayerItems),
           (Given<List<NpcUsage>>, usedNpcs), (Given<Dictionary<std::int32_t>>, gameplayStats),
           (Maybe<UUID>, itemActionUUID), (Maybe<PlayerState>, playerState))

}  // namespace kl::analytics::event
