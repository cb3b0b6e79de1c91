#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "base/Contains.h"
#include "framework/settings/JsonSetting.h"
#include "framework/settings/SettingCollections.h"

namespace Quorvel {

class UserProgress;
class UserSettings;
struct AdjustmentData;

// A purchase, or a correction by the server: then without a bundle, the product is "Adjust<id>".
struct TierInfo {
  int tier = 0;
  std::int64_t timestamp = 0;  // UTC milliseconds
  std::string bundleId, productId;
};

// Ways to say in one number what a player pays.
enum class TierType { DynamicTier, MaxTier, LastTier, AvgTier3, AvgTier5, AvgTier10, Percentile70Last5 };

// What decides to which groups of players somebody belongs: what he bought, saw and won, and when. The latest
// stand last in all lists. Some keys are misspelt; they are in save files.
class SegmentationSetting : public Setting<> {
 public:
  using Texts = JsonSetting<std::vector<std::string>>;
  using Numbers = JsonSetting<std::vector<int>>;
  static constexpr std::string_view NoAdsBundle = "noMoreAdsOffer";
  static constexpr int MaxStoredTiers = 100;
  static constexpr int MaxStoredIds = 30;
  static constexpr int MaxChainedMEs = 7;

  using Setting::Setting;

  Setting<int> MaxTier{this, Sync::Yes, "maxTier"}, TotalTier{this, Sync::Yes, "totalTier"},
      LastTier{this, Sync::Yes, "lastTier"}, TotalPaymentCount{this, Sync::Yes, "totalPaymentCount"};
  Setting<std::string> LastBoughtBundleId{this, Sync::Yes, "lastBoughtBundleId"};
  Texts BoughtBundleId{this, Sync::Yes, "boughtBundleId"}, SeenOfferId{this, Sync::Yes, "seenOfferId"},
      SeenMEId{this, Sync::Yes, "seenMEId"}, ChainedMEId{this, Sync::Yes, "chainedMEId"},
      FinishedMEId{this, Sync::Yes, "finishedMEId"}, BoughtOfferId{this, Sync::Yes, "boughtOfferId"};
  Setting<std::int64_t> LastPurchaseTimestamp{this, Sync::Yes, "lastPurchaseTimestamp"};
  Setting<std::string> LastBoughtPiggyId{this, Sync::Yes, "lastBoughtPiggyId"},
      LastBoughtPiggyBundleId{this, Sync::Yes, "lastBoughtPiggyBundleId"};
  Texts BoughtPiggyBundleId{this, Sync::Yes, "boughtPiggyBundleId"};
  Setting<int> FillsSinceLastPurchasePiggy{this, Sync::Yes, "fillsSinceLastBoughtBiggy"};
  SettingsDict<Setting<int>> LevelsWonLastDays{this, Sync::Yes, "LevelsWonLastDays"};  // by UTC midnight
  JsonSetting<std::vector<TierInfo>> LastTiers{this, Sync::Yes, "LastTiers"};
  Numbers SeenMEnumericId{this, Sync::Yes, "seenMEnmericId"},
      FinishedMEnumericId{this, Sync::Yes, "finishedMEnmericId"},
      SeenOfferNumericId{this, Sync::Yes, "seenOfferNmericId"},
      BoughtOfferNumericId{this, Sync::Yes, "boughtOfferNmericId"};
  Setting<std::int64_t> LastAlbumOpenTimestamp{this, Sync::Yes, "lastAlbumOpenTimestamp"};

  // UTC milliseconds; 0 while unknown. Only an earlier one replaces it.
  std::int64_t AccountCreationTimestamp() const { return accountCreationTimestamp_.Value(); }
  void SetAccountCreationTimestamp(std::int64_t value);
  void ForceSetAccountCreationTimestamp(std::int64_t value) { accountCreationTimestamp_.SetValue(value); }

  // With fractions.
  double DaysSinceAccountCreation() const;
  double DaysSinceLastPurchase() const;  // without one, since the account was created
  double DaysSinceLastAlbumOpen() const;

  bool BoughtNoAds();
  void RefreshBoughtNoAds();

  // Offers and micro events ("ME"), each by its id and its number.
  void UpdateActivatedOffer(const std::string& id) { Append(SeenOfferId, id, MaxStoredIds); }
  void UpdateActivatedOffer(int id) { Append(SeenOfferNumericId, id, MaxStoredIds); }
  void UpdateBoughtOffer(const std::string& id) { Append(BoughtOfferId, id, MaxStoredIds); }
  void UpdateBoughtOffer(int id) { Append(BoughtOfferNumericId, id, MaxStoredIds); }
  void UpdateActivatedME(const std::string& id) { Append(SeenMEId, id, MaxStoredIds); }
  void UpdateActivatedME(int id) { Append(SeenMEnumericId, id, MaxStoredIds); }
  void UpdateFinishedME(const std::string& id) { AppendOnce(FinishedMEId, id, MaxStoredIds); }
  void UpdateFinishedME(int id) { AppendOnce(FinishedMEnumericId, id, MaxStoredIds); }
  void UpdateChainedME(const std::string& id) { Append(ChainedMEId, id, MaxChainedMEs); }
  void RemoveChainedME(const std::string& id);

  void CountWonLevel();
  int GetLevelsWonInLastDays(int daysCount) const;  // today counts as well

  // A purchase at a price tier, or with tier 0 only what follows from the shop's tier.
  struct Purchase {
    int Tier = 0;
    std::string BundleId, ProductId;
    bool OverrideGold = false;  // it carried its own amount of gold
  };
  void UpdatePayerState(const Purchase& purchase, int shopTier, bool isPayer);
  // Applies the last one that is new; earlier ones are skipped for good.
  void AdjustDataByServer(const OrderedMap<int, AdjustmentData>& adjustedData);

  double GetAverageTier(int sampleSize) const;
  int GetRoundedAverageTier(int sampleSize) const;
  int GetPercentile70Last5Tier() const;
  int GetTier(TierType tier, int shopTier) const;

  // Once: takes over what older versions kept elsewhere.
  void TransitionSettings(const UserSettings& settings, const UserProgress& progress);

 private:
  template <class T>
  static void Append(JsonSetting<std::vector<T>>& list, const T& value, int maxValues) {
    std::vector<T> values = list.ParsedValue();
    values.push_back(value);
    if (std::ssize(values) > maxValues) values.erase(values.begin(), values.end() - maxValues);
    list.SetParsedValue(std::move(values));
  }
  // One that is there keeps its place.
  template <class T>
  static void AppendOnce(JsonSetting<std::vector<T>>& list, const T& value, int maxValues) {
    if (!Contains(list.ParsedValue(), value)) {
      Append(list, value, maxValues);
    }
  }
  void AddTiers(std::span<const TierInfo> tiers);

  Setting<std::int64_t> accountCreationTimestamp_{this, Sync::Yes, "accountCreationTimestamp"};
  Setting<bool> boughtNoAds_{this, Sync::Yes, "boughtNoAds"};
  Setting<int> lastTierAdjustmentId_{this, Sync::Yes, "lastTierAdjustmentId"};
  Setting<bool> areSettingsTransitioned_{this, Sync::Yes, "areSettingsTransitioned"};
};

}  // namespace Quorvel
