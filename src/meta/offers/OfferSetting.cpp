#include "meta/offers/OfferSetting.h"

#include "base/Contains.h"
#include "base/Random.h"
#include "core/Assert.h"
#include "framework/settings/SettingPart.h"
#include "meta/collectables/Album.h"
#include "meta/collectables/AlbumSwitch.h"
#include "meta/collectables/CollectablesSetting.h"
#include "meta/offers/OfferReports.h"
#include "player/Lookups.h"
#include "player/UserSettings.h"

namespace Quorvel {

SETTING_PART(OffersSetting)

void StockedBundleSetting::Assign(const StockedBundle& bundle, int index) {
  TierOffset.SetValue(bundle.tierOffset);
  TotalStock.SetValue(bundle.stock);
  Stock.SetValue(bundle.stock);
  Index.SetValue(index);
  IsUnlocked.SetValue(index == 0);
  IsCovered.SetValue(bundle.isCovered);
  FrameType.SetValue(static_cast<int>(bundle.frame));
}

void OfferSetting::Activate(const ConfigurableItem& item, Placements placement, const std::string& reason) {
  TriggerItemSetting::Activate(item, placement, reason);
  const auto& offer = dynamic_cast<const QuorvelOffer&>(item);
  TimesPurchased.Reset();
  GoldFactor.SetValue(Lookups::Settings().CalculateGoldFactor());
  GenerateImpressionId();
  AssignSkin(offer);
  Bundles.Reset();
  const std::vector<StockedBundle> stocked = offer.GetUserStockedBundles();
  ShowStock.SetValue(std::ranges::any_of(stocked, [](const auto& one) { return one.stock > 1; }));
  int index = 0;
  for (const StockedBundle& one : stocked) {
    Bundles[one.bundle->id].Assign(one, index++);
    FireOfferBundleConfiguration(offer, *this, *one.bundle, placement);
  }
  FireOfferStarted(offer, *this, placement);
}

std::int64_t OfferSetting::GetEndTimestamp(const ConfigurableItem& item, bool previewActivation) const {
  const std::int64_t end = TriggerItemSetting::GetEndTimestamp(item, previewActivation);
  constexpr std::int64_t day = 24 * 3600 * 1000;
  const std::int64_t lastDay = Album::Saved().EndTimestamp.Value() - day;
  const bool hasAlbum = Album::CanGrantStickerPacks();
  if (hasAlbum && end <= lastDay) return end;
  const double packs = dynamic_cast<const QuorvelOffer&>(item).ShareOfPacksForGold();
  if (packs == 0) return end;
  if (!hasAlbum && packs > 0.5) return StartedTimestamp.Value();  // little would be left of it
  return hasAlbum || AlbumSwitch::IsEndDue() ? std::min(end, lastDay) : end;
}

void OfferSetting::AssignSkin(const QuorvelOffer& offer) {
  if (!AssignedSkin.Value().empty() || !offer.appearance || offer.appearance->skins.empty()) return;
  auto& saved = Lookups::Settings().Offers->LastUsedOfferSkins;
  std::vector<std::string> history = saved.ParsedValue(), pool = offer.appearance->skins;
  std::erase_if(pool, [&](const std::string& skin) { return Contains(history, skin); });
  if (pool.empty()) pool = offer.appearance->skins;
  const std::string skin =
      pool[static_cast<std::size_t>(Random::Shared().Next(static_cast<int>(pool.size())))];
  AssignedSkin.SetValue(skin);
  std::erase(history, skin);
  history.push_back(skin);
  if (history.size() > OffersSetting::MaxSkinsHistory) history.erase(history.begin());
  saved.SetParsedValue(std::move(history));
}

void OfferSetting::PurchaseBundle(const Bundle& bundle) {
  SegmentationSetting& player = Lookups::Settings().Segmentation;
  player.UpdateBoughtOffer(Id.Value());
  player.UpdateBoughtOffer(NumericId.Value());
  TimesPurchased.Add(1);
  StockedBundleSetting& bought = Bundles[bundle.id];
  bought.Stock.Add(-1);
  if (bought.Stock.Value() != 0) return;
  const int next = bought.Index.Value() + 1;
  Bundles.ForEach([next](const std::string&, StockedBundleSetting& one) {
    if (one.Index.Value() != next) return;
    one.IsCovered.SetValue(false);
    one.IsUnlocked.SetValue(true);
  });
}

bool OfferSetting::IsSoldOut() const {
  return std::ranges::none_of(InOrder(), [](const auto& one) { return one.second->Stock.Value() > 0; });
}

int OfferSetting::CountSold() const {
  int sold = 0;
  for (const auto& [id, bundle] : InOrder()) sold += bundle->TotalStock.Value() - bundle->Stock.Value();
  return sold;
}

std::vector<std::pair<std::string, const StockedBundleSetting*>> OfferSetting::InOrder() const {
  std::vector<std::pair<std::string, const StockedBundleSetting*>> bundles;
  Bundles.ForEach(
      [&](const std::string& id, const StockedBundleSetting& one) { bundles.emplace_back(id, &one); });
  std::ranges::stable_sort(bundles, {}, [](const auto& one) { return one.second->Index.Value(); });
  return bundles;
}

void OfferSetting::DeactivateIfPossible(const QuorvelOffer& offer, bool force,
                                        std::optional<Placements> shownReason, ItemEndReason endReason) {
  // Under an open popup the save of another device may come, which knows nothing of the offer.
  if (!isRunning_.Value() || (endReason == ItemEndReason::SoldOut && offer.keepWhenBought)) return;
  const bool isEmpty = InOrder().empty();
  if (!force && !isEmpty && !MustEnd(offer)) return;
  Assert::IsFalse(isEmpty, "The offer is not having any stocked bundles assigned. So it will end now.");
  End(offer, shownReason, endReason);
  AssignedSkin.Reset();
}

void OfferSetting::ReportEnd(const TriggerConfigurable& item, std::optional<Placements> shownReason,
                             ItemEndReason endReason) const {
  FireOfferEnded(dynamic_cast<const QuorvelOffer&>(item), *this, shownReason, endReason);
}

void OfferSetting::ConvertOldBundles() {
  StockedBundles.ForEach(
      [this](const std::string& id, Setting<int>& stock) { Bundles[id].Stock.SetValue(stock.Value()); });
  TierOffsets.ForEach([this](const std::string& id, Setting<int>& offset) {
    Bundles[id].TierOffset.SetValue(offset.Value());
  });
  StockedBundles.Reset();
  TierOffsets.Reset();
}

std::string OffersSetting::SkinOf(const QuorvelOffer& offer) const {
  const OfferSetting* setting = Offers.Find(offer.Key());
  if (!setting || !offer.appearance) return "";
  const std::string& skin = setting->AssignedSkin.Value();
  return Contains(offer.appearance->skins, skin) ? skin : "";  // today's configuration may lack it
}

OfferSetting* OffersSetting::TryRecoverFromNumeric(int numericId, int variantId) {
  if (!Offers.Has(ConfigurableItem::GetKey(numericId, variantId))) return nullptr;
  OfferSetting& offer = GetBy(numericId, variantId);
  return offer.IsAssigned() ? &offer : nullptr;
}

void OffersSetting::SetFromJsonDataLocally(const Json* data) {
  Setting::SetFromJsonDataLocally(data);
  ConvertOldOffers();
}
void OffersSetting::SetFromJsonData(const Json* data) {
  Setting::SetFromJsonData(data);
  ConvertOldOffers();
}
void OffersSetting::LoadFromDictionary(const Preferences& dict) {
  Setting::LoadFromDictionary(dict);
  ConvertOldOffers();
}

// Older versions kept an offer by its id, or by its number alone.
void OffersSetting::ConvertOldOffers() {
  Offers.ForEach([this](const std::string&, OfferSetting& saved) {
    if (!saved.IsAssigned()) return;
    OfferSetting& current = GetBy(saved.NumericId.Value(), saved.VariantId.Value());
    if (&current != &saved) {
      const Json data = saved.GetJsonData();
      current.SetFromJsonData(&data);
      saved.Reset();
    }
    current.ConvertOldBundles();
  });
}

}  // namespace Quorvel
