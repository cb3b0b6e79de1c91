#include "player/SegmentationSetting.h"

#include <cmath>
#include <ranges>

#include "base/Clock.h"
#include "base/Text.h"
#include "core/Logger.h"
#include "framework/config/GameConfigData.h"
#include "framework/settings/TakeOver.h"
#include "meta/microevents/MicroEventSetting.h"
#include "player/UserProgress.h"
#include "player/UserSettings.h"
#include "ui/map/MicroEventContainer.h"

namespace Quorvel {
namespace {

constexpr std::int64_t day = 24LL * 60 * 60 * 1000;

double DaysSince(std::int64_t timestamp) {
  return (static_cast<double>(Clock::UtcNow()) - static_cast<double>(timestamp)) / day;
}
std::int64_t Today() { return Clock::UtcNow() / day * day; }

// What a save file or the server holds may be anything.
std::optional<std::int64_t> DayOf(const std::string& key) {
  const std::optional<std::int64_t> midnight = ToNumber<std::int64_t>(key);
  const bool isDay = midnight && *midnight >= 0 && *midnight < std::int64_t{1} << 53;
  return isDay ? midnight : std::nullopt;
}

// Of the newest ones.
std::vector<int> TiersOf(std::vector<TierInfo> history, int count) {
  std::ranges::stable_sort(history, std::ranges::greater(), &TierInfo::timestamp);
  std::vector<int> tiers;
  for (const TierInfo& tier : history | std::views::take(count)) tiers.push_back(tier.tier);
  return tiers;
}

double MeanOf(const std::vector<int>& tiers) {
  double sum = 0;
  for (const int tier : tiers) sum += tier;
  return tiers.empty() ? 0 : sum / static_cast<double>(tiers.size());
}

bool IsNoAdsBundle(const std::string& id) { return id.contains(SegmentationSetting::NoAdsBundle); }

}  // namespace

RECORD(TierInfo, tier, timestamp, bundleId, productId)
ENUM(TierType, DynamicTier, MaxTier, LastTier, AvgTier3, AvgTier5, AvgTier10, Percentile70Last5)

void SegmentationSetting::SetAccountCreationTimestamp(std::int64_t value) {
  if (AccountCreationTimestamp() == 0 || value < AccountCreationTimestamp())
    ForceSetAccountCreationTimestamp(value);
}

double SegmentationSetting::DaysSinceAccountCreation() const {
  return AccountCreationTimestamp() == 0 ? 0 : DaysSince(AccountCreationTimestamp());
}
double SegmentationSetting::DaysSinceLastPurchase() const {
  return LastPurchaseTimestamp.Value() == 0 ? DaysSinceAccountCreation()
                                            : DaysSince(LastPurchaseTimestamp.Value());
}
double SegmentationSetting::DaysSinceLastAlbumOpen() const {
  return LastAlbumOpenTimestamp.Value() == 0 ? 0 : DaysSince(LastAlbumOpenTimestamp.Value());
}

bool SegmentationSetting::BoughtNoAds() {
  if (!boughtNoAds_.Value()) RefreshBoughtNoAds();
  return boughtNoAds_.Value();
}
void SegmentationSetting::RefreshBoughtNoAds() {
  if (std::ranges::any_of(BoughtBundleId.ParsedValue(), IsNoAdsBundle)) boughtNoAds_.SetValue(true);
}

void SegmentationSetting::RemoveChainedME(const std::string& id) {
  std::vector<std::string> ids = ChainedMEId.ParsedValue();
  const auto found = std::ranges::find(ids, id);
  if (found == ids.end()) return;
  ids.erase(found);
  ChainedMEId.SetParsedValue(std::move(ids));
}

void SegmentationSetting::CountWonLevel() {
  const std::int64_t today = Today();
  LevelsWonLastDays.ForEach([&](const std::string& key, Setting<int>& wins) {
    const auto midnight = DayOf(key);
    if (!midnight && wins.Value() != 0)
      Logger::Log(LogCode::SettingCannotBeLoaded, fmt::format("\"{}\" is no day", key.substr(0, 100)),
                  "LevelsWonLastDays");
    const bool isAhead = midnight && *midnight > today + day;  // by a clock that ran ahead
    if (!midnight || isAhead || *midnight + 7 * day < today) wins.Reset();
  });
  LevelsWonLastDays[fmt::format("{}", today)].Add(1);
}

int SegmentationSetting::GetLevelsWonInLastDays(int daysCount) const {
  int count = 0;
  LevelsWonLastDays.ForEach([&](const std::string& key, const Setting<int>& wins) {
    const auto midnight = DayOf(key);
    if (midnight && *midnight + daysCount * day >= Today()) count += wins.Value();
  });
  return count;
}

void SegmentationSetting::UpdatePayerState(const Purchase& purchase, int shopTier, bool isPayer) {
  MaxTier.SetValue(std::max(MaxTier.Value(), shopTier));
  TotalTier.Add(purchase.Tier);
  MicroEventSetting::UpdateOnPurchase(purchase.Tier);
  MicroEventContainer::RefreshAll();
  if (purchase.Tier > 0) {
    const std::int64_t now = Clock::UtcNow();
    LastTier.SetValue(purchase.Tier);
    AddTiers({{{purchase.Tier, now, purchase.BundleId, purchase.ProductId}}});
    TotalPaymentCount.Add(1);
    LastPurchaseTimestamp.SetValue(now);
    LastBoughtBundleId.SetValue(purchase.BundleId);
    AppendOnce(BoughtBundleId, purchase.BundleId, MaxStoredIds);
    RefreshBoughtNoAds();
    if (purchase.OverrideGold && purchase.ProductId.starts_with("piggyTier")) {
      LastBoughtPiggyBundleId.SetValue(purchase.BundleId);
      AppendOnce(BoughtPiggyBundleId, purchase.BundleId, std::numeric_limits<int>::max());
    }
  }
  if (isPayer && TotalPaymentCount.Value() == 0) TotalPaymentCount.SetValue(1);
}

void SegmentationSetting::AdjustDataByServer(const OrderedMap<int, AdjustmentData>& adjustedData) {
  const std::pair<int, AdjustmentData>* latest = nullptr;
  for (const auto& entry : adjustedData) {
    if (entry.first > lastTierAdjustmentId_.Value()) latest = &entry;
  }
  if (!latest) return;
  const auto& [id, adjustment] = *latest;
  if (!adjustment.tiers.empty()) {
    std::vector<TierInfo> tiers;
    for (const int tier : adjustment.tiers)
      tiers.push_back({tier, Clock::UtcNow(), "", fmt::format("Adjust{}", id)});
    AddTiers(tiers);
    lastTierAdjustmentId_.SetValue(id);
  }
  if (!adjustment.hasNoAdsPurchased) return;
  const bool hadNoAds = BoughtNoAds();
  if (*adjustment.hasNoAdsPurchased && !hadNoAds)
    AppendOnce(BoughtBundleId, fmt::format("{}-Adjust", NoAdsBundle), MaxStoredIds);
  if (!*adjustment.hasNoAdsPurchased && hadNoAds) {
    std::vector<std::string> ids = BoughtBundleId.ParsedValue();
    std::erase_if(ids, IsNoAdsBundle);
    BoughtBundleId.SetParsedValue(std::move(ids));
  }
  boughtNoAds_.SetValue(*adjustment.hasNoAdsPurchased);
  lastTierAdjustmentId_.SetValue(id);
}

// --- what a player pays

void SegmentationSetting::AddTiers(std::span<const TierInfo> tiers) {
  std::vector<TierInfo> history = LastTiers.ParsedValue();
  history.insert(history.end(), tiers.begin(), tiers.end());
  if (std::ssize(history) > MaxStoredTiers) {
    std::ranges::stable_sort(history, {}, &TierInfo::timestamp);
    history.erase(history.begin(), history.end() - MaxStoredTiers);
  }
  LastTiers.SetParsedValue(std::move(history));
}

double SegmentationSetting::GetAverageTier(int sampleSize) const {
  std::vector<TierInfo> history = LastTiers.ParsedValue();
  const double all = MeanOf(TiersOf(history, sampleSize));
  // Small regular purchases must not hide what somebody pays otherwise.
  std::erase_if(history, [](const TierInfo& tier) {
    return tier.productId.contains("piggy") || tier.bundleId.contains("BattlePass");
  });
  return std::max(all, MeanOf(TiersOf(std::move(history), sampleSize)));
}

int SegmentationSetting::GetRoundedAverageTier(int sampleSize) const {
  return static_cast<int>(std::round(GetAverageTier(sampleSize)));
}

int SegmentationSetting::GetPercentile70Last5Tier() const {
  std::vector<int> tiers = TiersOf(LastTiers.ParsedValue(), 5);
  if (tiers.empty()) return 0;
  std::ranges::sort(tiers);
  // In single precision, as it always was: the result decides who is offered what.
  const float place = static_cast<float>(tiers.size() - 1) * 0.7f;
  const auto index = static_cast<std::size_t>(place);
  const float fraction = std::fmod(place, 1.0f);
  const auto low = static_cast<float>(tiers[index]);
  const auto high = static_cast<float>(tiers[std::min(index + 1, tiers.size() - 1)]);
  return static_cast<int>(std::round(fraction * (high - low) + low));
}

int SegmentationSetting::GetTier(TierType tier, int shopTier) const {
  switch (tier) {
    case TierType::MaxTier:
      return MaxTier.Value();
    case TierType::LastTier:
      return LastTier.Value();
    case TierType::AvgTier3:
      return GetRoundedAverageTier(3);
    case TierType::AvgTier5:
      return GetRoundedAverageTier(5);
    case TierType::AvgTier10:
      return GetRoundedAverageTier(10);
    case TierType::Percentile70Last5:
      return GetPercentile70Last5Tier();
    default:
      return shopTier;
  }
}

void SegmentationSetting::TransitionSettings(const UserSettings& settings, const UserProgress& progress) {
  if (areSettingsTransitioned_.Value()) return;
  if (settings.AccountCreationTimestamp.Value() != 0)
    SetAccountCreationTimestamp(settings.AccountCreationTimestamp.Value());
  if (AccountCreationTimestamp() == 0) SetAccountCreationTimestamp(Clock::UtcNow());
  TakeOver(MaxTier, settings.MaxTier);
  TakeOver(TotalTier, settings.TotalTier);
  TakeOver(LastTier, settings.LastTier);
  TakeOver(TotalPaymentCount, settings.TotalPaymentCount);
  TakeOver(LastBoughtBundleId, settings.LastBoughtBundleId);
  TakeOver(BoughtBundleId, settings.BoughtBundleId);
  TakeOver(LastPurchaseTimestamp, settings.LastPurchaseTimestamp);
  TakeOver(LastBoughtPiggyId, settings.LastBoughtPiggyId);
  TakeOver(LastBoughtPiggyBundleId, settings.LastBoughtPiggyBundleId);
  TakeOver(BoughtPiggyBundleId, settings.BoughtPiggyBundleId);
  TakeOver(FillsSinceLastPurchasePiggy, settings.FillsSinceLastBoughtPiggy);
  TakeOverAll(LevelsWonLastDays, progress.LevelsWonLastDays);
  areSettingsTransitioned_.SetValue(true);
}

}  // namespace Quorvel
