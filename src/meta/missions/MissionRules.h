#pragma once

#include <string>
#include <vector>

#include "base/OrderedMap.h"
#include "core/types/CardPack.h"
#include "core/types/MissionType.h"

namespace Quorvel {

class GameConfigurationWrapper;
struct Missions;
struct MissionsPool;

// What the configuration says of the daily missions.
namespace MissionRules {

// Types of one category ask for the same thing, such as won levels. It is named by its plainest member.
MissionType CategoryOf(MissionType type);
inline bool HasSameMissionCategory(MissionType a, MissionType b) { return CategoryOf(a) == CategoryOf(b); }

// What may be dealt in this round of the day: the pools for this player, else the entry's own missions.
std::vector<MissionsPool> GetMissions(const Missions& missions, int round,
                                      const GameConfigurationWrapper& configuration);

// The pack for so many completed missions, in rising order.
OrderedMap<int, CollectablesModel::CardPack::Kind> RewardMissionLevels(const Missions& missions);

std::string MessageFor(MissionType type);  // in the player's language

// The missions come with the album, or from a level of their own on.
bool CanShowMissions();
bool HasMissions();  // and an album takes their packs
bool CanCacheSeparateMissions();
bool CanShowSeparatedMissionEvent();
bool CanStartMissionFTUE();  // their lesson may begin

}  // namespace MissionRules
}  // namespace Quorvel
