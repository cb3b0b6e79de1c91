#include "meta/collectables/Album.h"

#include "base/Clock.h"
#include "core/Logger.h"
#include "framework/config/ConfigSection.h"
#include "meta/collectables/CollectablesSetting.h"
#include "player/configuration/ConfiguredItems.h"
#include "player/configuration/GameConfigBehaviour.h"
#include "player/Lookups.h"
#include "player/Player.h"
#include "player/UserProgress.h"
#include "tutorial/AlbumFTUEs.h"
#include "tutorial/FTUEManager.h"
#include "tutorial/PlayedFTUEs.h"

namespace Quorvel {

namespace {

// The built-in album has neither number nor dates: it waits for the server's.
std::string_view FaultOf(const Collectables& album, const Json& section) {
  if ((album.endDate != 0) != (section.Find("id") != nullptr)) return "an album without id, or without dates";
  if (!IsPeriod(album.startDate, album.endDate))
    return "an album that ends before it begins, or has dates in seconds";
  const auto isEmpty = [](const Collectables::Set& set) { return set.cards.empty(); };
  if (album.sets.empty() || std::ranges::any_of(album.sets, isEmpty))
    return "an album without sets, or a set without cards";
  constexpr std::size_t mostSets = 5;  // each has a tab and a page of its own
  if (album.sets.size() > mostSets) return "an album with more than five sets";
  return "";
}

// One with a slip counts as none. Believed by halves, it would end the player's album or empty its pages.
std::optional<Collectables> ReadAlbum(const Json& section) {
  Collectables album;
  if (!ReadConfiguredItem(ValueTypeOf<Collectables>(), &album, section)) return std::nullopt;
  const std::string_view fault = FaultOf(album, section);
  if (fault.empty()) return album;
  Logger::Log(LogCode::ConfigurationLoadError, fault, fmt::format("album {}", album.id));
  return std::nullopt;
}

bool IsExplaining() { return FTUEManager::IsRunning<FTUE_ExplainCollectables>(); }

}  // namespace

CollectablesSetting& Album::Saved() { return *Lookups::Progress().Collectables; }

const Collectables* Album::Configured() {
  const auto configuration = Lookups::Configuration();
  if (!configuration || configuration->collectables.IsNull()) return nullptr;
  using Read = std::optional<Collectables>;
  std::shared_ptr<const void>& record = configuration->SectionRecord(typeid(Read));
  if (!record) record = std::make_shared<Read>(ReadAlbum(configuration->collectables));
  const Read& album = *static_cast<const Read*>(record.get());
  return album ? &*album : nullptr;
}
const CollectablesLive* Album::Live() {
  const auto configuration = Lookups::Configuration();
  if (!configuration || !configuration->collectablesLive.IsObject()) return nullptr;
  return &ConfigSection<CollectablesLive>(*configuration, &GameConfigData::collectablesLive);
}

const CollectablesModel::StickerPack* Album::LivePack(CollectablesModel::CardPack::Kind kind) {
  const CollectablesLive* live = Live();
  if (!live) return nullptr;
  const auto pack = std::ranges::find(live->stickerPacks, kind, &CollectablesModel::StickerPack::pack);
  return pack == live->stickerPacks.end() ? nullptr : &*pack;
}

bool Album::HasCurrentCollectablesEvent() {
  const CollectablesSetting& saved = Saved();
  const std::int64_t now = Clock::UtcNow();
  if (saved.Id.Value() == -1 || now < saved.StartTimestamp.Value() || now >= saved.EndTimestamp.Value())
    return false;
  if (!Lookups::Player().IsServerConfigurationReceived()) return true;
  const Collectables* configured = Configured();
  return configured && configured->id == saved.Id.Value();
}

bool Album::IsWithinCollectablesEvent() {
  return Saved().HasSeenStart.Value() && HasCurrentCollectablesEvent();
}

bool Album::CanCacheCollectablesEvent() {
  const Player& player = Lookups::Player();
  if (!Configured() || !IsWithinCollectablesEvent()) return false;
  if (!player.Configuration()->GetCurrentMissions() &&
      !player.GetConfigValue(&ConfigurationDelta::separateMissionsLevelStart))
    return false;
  return player.Progress().LevelIndex() >= player.GetConfigValue(&ConfigurationDelta::missionsStartLevelIndex)
                                               .value_or(GameConfigBehaviour::DefaultMissionsStartLevelIndex);
}

bool Album::CanShowCollectablesEvent() {
  return (Saved().IsUnlockedFromFTUE || IsExplaining() ||
          WasFTUEHad<FTUE_ExplainCollectables>(Lookups::Progress())) &&
         CanCacheCollectablesEvent();
}
bool Album::CanGrantStickerPacks() { return IsExplaining() || CanShowCollectablesEvent(); }

bool Album::CanStartCollectablesFTUE() {
  return CanCacheCollectablesEvent() && Lookups::Player().HasLambdaConnectivity();
}
void Album::UnlockCollectablesFromFTUE() { Saved().IsUnlockedFromFTUE = true; }

bool Album::AreCollectablesComplete() {
  const Collectables* configured = Configured();
  const CollectablesSetting& saved = Saved();
  if (!configured || configured->id != saved.Id.Value() || configured->sets.empty()) return false;
  for (std::size_t i = 0; i < configured->sets.size(); ++i) {
    const std::size_t count = configured->sets[i].cards.size();
    const auto* set = saved.Sets.Find(i);
    if (count == 0 || !set || std::cmp_not_equal(set->CountOfUniqueCards(), count)) return false;
  }
  return true;
}
bool Album::ClaimConditionFulfilled() { return CanShowCollectablesEvent() && AreCollectablesComplete(); }

OrderedMap<CollectablesModel::Rarity, int> Album::GetDuplicateCardsCountByRarity(
    const CardUpdateAction& cardUpdateAction) {
  OrderedMap<CollectablesModel::Rarity, int> duplicates;
  const Collectables* configured = Configured();
  for (int i = 0; configured && std::cmp_less(i, configured->sets.size()); ++i) {
    const auto& cards = configured->sets[static_cast<std::size_t>(i)].cards;
    for (int j = 0; std::cmp_less(j, cards.size()); ++j) {
      const int spare = Saved().AmountOf(i, j) - 1;
      if (spare < 1) continue;
      duplicates[cards[static_cast<std::size_t>(j)].rarity] += spare;
      if (cardUpdateAction) cardUpdateAction(i, j, spare);
    }
  }
  return duplicates;
}

int Album::StarsOf(const OrderedMap<CollectablesModel::Rarity, int>& duplicates) {
  int stars = 0;
  for (const auto& [rarity, count] : duplicates) stars += count * (static_cast<int>(rarity) + 1);
  return stars;
}

}  // namespace Quorvel
