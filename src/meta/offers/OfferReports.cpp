#include "meta/offers/OfferReports.h"

#include "analytics/AnalyticsEvents.h"
#include "analytics/records/CommerceRecords.h"
#include "core/Assert.h"
#include "core/extension/Extensions.h"
#include "core/services/Store.h"
#include "framework/config/GameConfiguration.h"
#include "meta/triggers/TriggerReports.h"
#include "player/Bundles.h"
#include "player/Lookups.h"

namespace Quorvel {
namespace {

void DescribeBundle(AnalyticsOfferData& record, int position, const std::string& id,
                    const StockedBundleSetting& bundle) {
  const std::string key = fmt::format("bundle.[{}].", position);
  record.Set<std::string>(key + "id", id);
  record.Set<std::int32_t>(key + "tierOffset", bundle.TierOffset.Value());
  if (const auto product = Lookups::Configuration()->GetProductByBundleId(id))
    record.Set<std::int32_t>(key + "tier", product->price.tier);
}

// Of a ladder only the tier that counts: the one that was bought, or the next to buy.
void DescribeOffer(AnalyticsOfferData& record, const QuorvelOffer& offer, const OfferSetting& setting,
                   std::optional<Placements> placement, std::optional<int> boughtIndex = {}) {
  Describe(record, offer, setting, placement);
  record.SetOfferType(offer.type);
  if (offer.IsTiered()) record.SetTierType(std::string(NameOf(offer.tierType)));
  const auto bundles = setting.InOrder();
  record.SetBundlesCount(static_cast<int>(bundles.size()));
  if (!offer.type) return;
  int position = 0;
  for (const auto& [id, bundle] : bundles) {
    const bool isNext =
        boughtIndex ? bundle->Index.Value() == *boughtIndex
                    : bundle->Stock.Value() >= 1 && !bundle->IsCovered.Value() && bundle->IsUnlocked.Value();
    if (offer.IsStairs() && !isNext) continue;
    DescribeBundle(record, position++, id, *bundle);
    if (offer.IsStairs()) return;
  }
  Assert::IsTrue(!offer.IsStairs(), [&] { return "No tier of " + offer.id + " can be bought"; });
}

void DescribeBundle(AnalyticsOfferBundleData& record, const QuorvelOffer& offer, const Bundle& bundle,
                    const StockedBundleSetting& stocked) {
  using Type = AnalyticsOfferBundleData::PurchaseType;
  record.SetBundlePurchaseType(static_cast<Type>(GetPurchaseType(bundle)));
  record.SetBundleId(bundle.id);
  if (const auto product = Lookups::Configuration()->GetProductById(bundle.productId))
    record.SetTier(product->price.tier);
  if (offer.IsStairs()) {
    record.SetLadderTier(stocked.Index.Value() + 1);
    record.SetLadderKey(stocked.TotalStock.Value() - stocked.Stock.Value() + 1);
  } else if (offer.type) {
    record.SetTierOffset(stocked.TierOffset.Value());
  }
}

}  // namespace

void FireOfferStarted(const QuorvelOffer& offer, const OfferSetting& setting, Placements placement) {
  const auto record = std::make_shared<AnalyticsOfferConfigurationData>();
  DescribeConfiguration(*record, offer, setting, placement, setting.ActivationCount(), offer.offerGroups);
  record->SetSkin(setting.AssignedSkin.Value());
  record->SetGoldFactor(setting.GoldFactor.Value());
  AnalyticsOfferData described;
  DescribeOffer(described, offer, setting, placement);
  record->ExtendDataBy(described);
  Lookups::Analytics().FireTriggerConfigurableStarted(record);
}

void FireOfferBundleConfiguration(const QuorvelOffer& offer, const OfferSetting& setting,
                                  const Bundle& bundle, Placements placement) {
  const StockedBundleSetting* stocked = setting.Find(bundle.id);
  if (!stocked) return;
  const auto record = std::make_shared<AnalyticsOfferBundleConfigurationData>();
  DescribeOffer(*record, offer, setting, placement);
  DescribeBundle(*record, offer, bundle, *stocked);
  if (offer.IsStairs()) record->SetLadderTier(stocked->Index.Value() + 2);  // here the collectors count so
  const double factor = setting.GoldFactor.Value();
  record->SetGoldValue(GetGoldValue(bundle, factor));
  const auto product = Lookups::Configuration()->GetProductById(bundle.productId);
  if (product && GetPurchaseType(bundle) == PurchaseType::IAP) {
    const Decimal oldPrice = CalculateOldPrice(bundle, factor), price = LocalizedPrice(*product);
    const bool isKnown = IStorePrices::AreReady();
    record->SetOldPrice(oldPrice);
    if (isKnown) record->SetLocalizedPrice(price);
    if (isKnown && price > 0)
      record->SetDisplayedBonus(Extension::RoundPercentage((oldPrice / price - 1).ToDouble() * 100));
  } else if (product && GetPurchaseType(bundle) == PurchaseType::InGameCurrency) {
    record->SetGoldPrice(
        Lookups::Configuration()->GetAdjustedGoldByMultiplier(product->price.goldMultiplier));
  }
  const Json content = ToJson(bundle, {.OmitDefaults = true});
  record->AddAnalyticsData(&content, "offer.bundle.content");
  Lookups::Analytics().FireOfferBundleConfigurationAssigned(record);
}

void FireOfferSeen(const QuorvelOffer& offer, const OfferSetting& setting, Placements placement) {
  const auto record = std::make_shared<AnalyticsOfferData>();
  DescribeOffer(*record, offer, setting, placement);
  Lookups::Analytics().FireTriggerConfigurableSeen(record);
}

void FireOfferBought(const QuorvelOffer& offer, const OfferSetting& setting, const Bundle& bundle,
                     Placements placement, const std::string& transactionId) {
  const StockedBundleSetting* stocked = setting.Find(bundle.id);
  if (!stocked) return;
  const auto record = std::make_shared<AnalyticsOfferPurchasedData>();
  DescribeOffer(*record, offer, setting, placement, stocked->Index.Value());
  DescribeBundle(*record, offer, bundle, *stocked);
  record->SetTransactionId(transactionId.empty() ? std::nullopt : std::optional(transactionId));
  record->SetPurchaseOrder(setting.TimesPurchased.Value());
  Lookups::Analytics().FireOfferBought(record);
}

void FireOfferEnded(const QuorvelOffer& offer, const OfferSetting& setting,
                    std::optional<Placements> placement, ItemEndReason endReason) {
  const auto record = std::make_shared<AnalyticsOfferEndData>();
  DescribeEnd(*record, offer, setting, placement, endReason);
  Lookups::Analytics().FireTriggerConfigurableEnded(record);
}

}  // namespace Quorvel
