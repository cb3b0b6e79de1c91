#pragma once

#include "meta/offers/QuorvelOffer.h"
#include "meta/triggers/TriggerItemSetting.h"

namespace Quorvel {

// A bundle of an offer that runs.
class StockedBundleSetting : public Setting<> {
 public:
  using Setting::Setting;
  Setting<int> TotalStock{this, Sync::Yes, "totalStock"}, Stock{this, Sync::Yes, "stock"},
      Index{this, Sync::Yes, "index"}, TierOffset{this, Sync::Yes, "tierOffset"};
  Setting<bool> IsCovered{this, Sync::Yes, "isCovered"}, IsUnlocked{this, Sync::Yes, "isUnlocked"};
  Setting<int> FrameType{this, Sync::Yes, "frameType"};

  void Assign(const StockedBundle& bundle, int index);
};

// What is saved of one offer: its run, and what of its bundles is left.
class OfferSetting : public TriggerItemSetting {
 public:
  using TriggerItemSetting::TriggerItemSetting;

  Setting<double> GoldFactor{this, Sync::Yes, "goldFactor"};  // of all its bundles, fixed at the start
  SettingsDict<StockedBundleSetting> Bundles{this, Sync::Yes, "bundles"};
  Setting<std::string> AssignedSkin{this, Sync::Yes, "assignedSkin"};
  Setting<int> TimesPurchased{this, Sync::Yes, "timesPurchased"};
  Setting<bool> ShowStock{this, Sync::Yes, "showStock"};
  Setting<std::int64_t> LastScrollReminder{this, Sync::Yes, "lastScrollReminder", -1};  // UTC milliseconds
  // As older versions kept the bundles.
  SettingsDict<Setting<int>> StockedBundles{this, Sync::Yes, "stockedBundles"},
      TierOffsets{this, Sync::Yes, "tierOffsets"};

  void Activate(const ConfigurableItem& item, Placements placement, const std::string& reason) override;
  // One that takes gold for sticker packs ends before the album's last day, and one that sells hardly
  // anything else is over while no pack can be given.
  std::int64_t GetEndTimestamp(const ConfigurableItem& item, bool previewActivation) const override;
  using TriggerItemSetting::GetEndTimestamp;
  // One that the player hasn't seen for a while. Once it wears one, that stays until it ends.
  void AssignSkin(const QuorvelOffer& offer);
  // The next one opens when this one is sold out.
  void PurchaseBundle(const Bundle& bundle);
  bool IsSoldOut() const;
  int CountSold() const;  // of all its bundles
  void DeactivateIfPossible(const QuorvelOffer& offer, bool force, std::optional<Placements> shownReason,
                            ItemEndReason endReason);
  // The bundles in their order, by id.
  std::vector<std::pair<std::string, const StockedBundleSetting*>> InOrder() const;
  const StockedBundleSetting* Find(const std::string& bundleId) const { return Bundles.Find(bundleId); }
  int ActivationCount() const { return activationCount_.Value(); }
  void ConvertOldBundles();

 private:
  std::string_view Kind() const override { return "The offer"; }
  void ReportEnd(const TriggerConfigurable& item, std::optional<Placements> shownReason,
                 ItemEndReason endReason) const override;
};

class OffersSetting : public Setting<> {
 public:
  using Setting::Setting;
  static constexpr std::size_t MaxSkinsHistory = 4;
  SettingsDict<OfferSetting> Offers{this, Sync::Yes, "offers"};
  JsonSetting<std::vector<std::string>> LastUsedOfferSkins{this, Sync::Yes, "lastUsedOfferSkins"};

  OfferSetting& Item(const QuorvelOffer& offer) { return GetBy(offer.numericId, offer.variantId); }
  bool Has(const QuorvelOffer& offer) const { return Offers.Has(offer.Key()); }
  OfferSetting& GetBy(int numericId, int variantId) {
    return Offers[ConfigurableItem::GetKey(numericId, variantId)];
  }
  // Empty while it has none of its own.
  std::string SkinOf(const QuorvelOffer& offer) const;
  // None when the player never had it.
  OfferSetting* TryRecoverFromNumeric(int numericId, int variantId);

  void SetFromJsonDataLocally(const Json* data) override;
  void SetFromJsonData(const Json* data) override;
  void LoadFromDictionary(const Preferences& dict) override;

 private:
  void ConvertOldOffers();
};

}  // namespace Quorvel
