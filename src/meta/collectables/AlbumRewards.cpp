#include "meta/collectables/AlbumRewards.h"

#include "core/extension/Extensions.h"
#include "framework/config/GameConfiguration.h"
#include "framework/DataFramework.h"
#include "meta/collectables/Album.h"
#include "meta/collectables/CollectablesSetting.h"
#include "meta/microevents/MicroEventsManager.h"
#include "player/Bundles.h"
#include "player/Lookups.h"
#include "player/UserProgress.h"

namespace Quorvel {
namespace {

// Nobody's set is worth less than this level makes it.
constexpr int leastLevelForSets = 99, leastLevelForAlbums = 149;

int EntryCostFrom(int leastLevel) {
  const int level = Lookups::Progress().LevelIndex();
  return Lookups::Configuration()->GetCostForLevel(std::max(leastLevel, level)).levelEntry.value_or(0);
}

}  // namespace

AlbumRewards::Goods AlbumRewards::CompletionOf(const Collectables::Set& set) {
  Goods goods = set.completionReward;
  goods[GoodTypes::Gold] = EntryCostFrom(leastLevelForSets) * set.goldRewardMultiplier;
  return goods;
}
AlbumRewards::Goods AlbumRewards::CompletionOf(const Collectables& album) {
  Goods goods = album.overallCompletionReward;
  goods[GoodTypes::Gold] = EntryCostFrom(leastLevelForAlbums) * album.goldRewardMultiplier;
  return goods;
}

const CollectablesLive::End* AlbumRewards::GetCollectablesLiveEnd(int albumId) {
  const CollectablesLive* live = Album::Live();
  const CollectablesLive::End* last = nullptr;
  for (std::size_t i = 0; live && i < live->end.size(); ++i) {
    const auto fits = [albumId](const Range& range) { return range.IsInRange(albumId); };
    if (std::ranges::any_of(live->end[i].albumId, fits)) last = &live->end[i];
  }
  return last;
}

std::optional<AlbumRewards::Goods> AlbumRewards::GetCollectablesLiveEndRewards(
    const CollectablesSetting& album) {
  const CollectablesLive::End* end = GetCollectablesLiveEnd(album.Id.Value());
  if (!end) return {};
  float dollars = 0;
  album.Sets.ForEach([&](const std::string&, const CollectablesSetting::SetSetting& set) {
    set.Cards.ForEach([&](const std::string&, const CollectablesSetting::CardSetting& card) {
      if (card.Amount.Value() < 1) return;
      const float* value =
          end->kindDollarReward.Find(static_cast<CollectablesModel::Rarity>(card.Rarity.Value()));
      if (value) dollars += *value;
    });
  });
  const int gold = Extension::RoundToFinalAmount(
      dollars * static_cast<float>(Lookups::Configuration()->GetAdjustedDollarValue()));
  return gold < 1 ? std::nullopt : std::optional(Goods{{GoodTypes::Gold, gold}});
}

std::optional<AlbumRewards::Goods> AlbumRewards::GetSetCompletionReward(const CollectablesSetting& album,
                                                                        int set) {
  const CollectablesLive::End* end = GetCollectablesLiveEnd(album.Id.Value());
  if (!end || set < 0 || std::cmp_greater_equal(set, end->setBundleRewards.size())) return {};
  const auto bundle =
      Lookups::Configuration()->GetBundleById(end->setBundleRewards[static_cast<std::size_t>(set)]);
  return bundle ? std::optional(UpdatedGoldCopy(*bundle, 0).goods) : std::nullopt;
}

std::optional<AlbumRewards::Goods> AlbumRewards::GetOverallCompletionEndRewards(
    const CollectablesSetting& album) {
  const CollectablesLive::End* end = GetCollectablesLiveEnd(album.Id.Value());
  const int gold = end ? EntryCostFrom(leastLevelForAlbums) * end->goldRewardMultiplier : 0;
  return gold < 1 ? std::nullopt : std::optional(Goods{{GoodTypes::Gold, gold}});
}

AlbumRewards::Goods AlbumRewards::RewardOfSet(const CollectablesSetting& album, int set) {
  const auto exchanged = GetMESetFinishReward(set);
  if (exchanged && !exchanged->goods.empty()) return exchanged->goods;
  if (auto live = GetSetCompletionReward(album, set)) return *std::move(live);
  const auto* saved = album.Sets.Find(set);
  return saved ? saved->Rewards.ParsedValue() : Goods();
}

AlbumRewards::Goods AlbumRewards::GetStickerAlbumCompletionOverallRewards(const CollectablesSetting& album) {
  auto live = GetOverallCompletionEndRewards(album);
  return live ? *std::move(live) : album.OverallReward.ParsedValue();
}

int AlbumRewards::GoldOfWholeAlbum(const CollectablesSetting& album) {
  const Goods goods = GetStickerAlbumCompletionOverallRewards(album);
  const int* gold = goods.Find(GoodTypes::Gold);
  return gold ? *gold : 0;
}

std::optional<Bundle> AlbumRewards::GetMESetFinishReward(int set) {
  if (!DataFramework::IsNotNull()) return {};
  constexpr std::array swap{MicroEvent::Effect::StickerSetRewardSwap};
  const ActiveMicroEvents events = MicroEventsManager::Instance().GetActiveMicroEvents(swap);
  if (events.empty()) return {};
  const auto& [event, setting] = events.begin()->second;
  for (const auto& [key, id] : event.BonusBundle(*setting)) {
    if (key.find(fmt::format("{}", set + 1)) == std::string::npos) continue;
    const auto bundle = Lookups::Configuration()->GetBundleById(id);
    return bundle ? std::optional(UpdatedGoldCopy(*bundle, 0)) : std::nullopt;
  }
  return {};
}

}  // namespace Quorvel
