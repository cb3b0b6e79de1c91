#include "meta/missions/MissionRules.h"

#include "base/Types.h"
#include "core/services/Localization.h"
#include "framework/config/GameConfiguration.h"
#include "meta/collectables/Album.h"
#include "player/Lookups.h"
#include "player/Player.h"
#include "player/UserProgress.h"
#include "player/UserSettings.h"
#include "tutorial/AlbumFTUEs.h"
#include "tutorial/FTUEManager.h"
#include "tutorial/PlayedFTUEs.h"

namespace Quorvel {
namespace {

constexpr std::string_view MissionPrefixLoca = "mission_";

std::optional<int> OwnStartLevel() {
  return Lookups::Player().GetConfigValue(&ConfigurationDelta::separateMissionsLevelStart);
}

}  // namespace

MissionType MissionRules::CategoryOf(MissionType type) {
  using enum MissionType;
  if (type == MakeDonation) return GetDonation;
  for (const MissionType category :
       {UseWildcard, UseUndo, UseDrawCard, WinLevel, MakeCombo, EarnGold, EarnStars, PlayCard}) {
    if (NameOf(type).find(NameOf(category)) != std::string_view::npos) return category;
  }
  return type;
}

std::vector<MissionsPool> MissionRules::GetMissions(const Missions& missions, int round,
                                                    const GameConfigurationWrapper& configuration) {
  std::vector<MissionsPool> pools;
  for (const MissionsPool& pool : missions.pool) {
    const auto holds = [round](const Range& range) { return range.IsInRange(round); };
    if (std::ranges::any_of(pool.activeRounds, holds) && configuration.IsInSegment(pool.segmentationId))
      pools.push_back(pool);
  }
  if (pools.empty())
    pools.push_back({.weight = 1, .missions = missions.missions, .goldenMissions = missions.goldenMissions});
  return pools;
}

OrderedMap<int, CollectablesModel::CardPack::Kind> MissionRules::RewardMissionLevels(
    const Missions& missions) {
  OrderedMap<int, CollectablesModel::CardPack::Kind> levels;
  int completed = 0;
  for (const auto& [kind, count] : missions.rewards) levels[completed += std::max(count, 1)] = kind;
  return levels;
}

std::string MissionRules::MessageFor(MissionType type) {
  return Translate(fmt::format("{}{}", MissionPrefixLoca, NameOf(type)));
}

bool MissionRules::CanShowMissions() {
  if (!OwnStartLevel()) return Album::CanShowCollectablesEvent();
  // Whoever learned of them together with the album keeps them.
  const bool learnedWithAlbum = !Lookups::Settings().SeparatedCollectablesFTUE.Value() &&
                                WasFTUEHad<FTUE_ExplainCollectables>(Lookups::Progress());
  return learnedWithAlbum || CanShowSeparatedMissionEvent();
}

bool MissionRules::HasMissions() { return CanShowMissions() && Album::HasCurrentCollectablesEvent(); }

bool MissionRules::CanCacheSeparateMissions() {
  const auto level = OwnStartLevel();
  return level && Lookups::Configuration() && Lookups::Configuration()->GetCurrentMissions() &&
         Lookups::Progress().LevelIndex() >= *level;
}

bool MissionRules::CanShowSeparatedMissionEvent() {
  return (FTUEManager::IsRunning<FTUE_ExplainMissions>() ||
          WasFTUEHad<FTUE_ExplainMissions>(Lookups::Progress())) &&
         CanCacheSeparateMissions();
}

bool MissionRules::CanStartMissionFTUE() {
  return Lookups::Settings().SeparatedCollectablesFTUE.Value() && CanCacheSeparateMissions() &&
         Lookups::Player().HasLambdaConnectivity();
}

}  // namespace Quorvel
