/*
 * Each ANALYTICS line ties a value type and an accessor name to the text key under which the value
 * is sent. Reading a value gives an optional, so an unset key stays distinct from false or zero.
 * The records of purchases, ads, prediction and tracking write their keys out in full, while the
 * offer records hand "offer" to their base and use short keys. Offer records grow by inheritance:
 * a bundle has the keys of its offer, and the purchased and configured bundles add theirs to those
 * of the bundle.
 */
#pragma once

#include "analytics/records/GameRecords.h"
#include "analytics/records/TriggerRecords.h"
#include "core/types/Tracking.h"

// Records of purchases, offers and ads, and of what players agree to.
namespace Quorvel {

// A purchase in a store.
struct AnalyticsIAPData : AnalyticsData {
  ANALYTICS(std::string, Currency, "iap.currency")
  ANALYTICS(Decimal, ItemPrice, "iap.itemPrice")
  ANALYTICS(std::string, ItemPriceFormatted, "iap.itemPriceFormatted")
  ANALYTICS(std::int32_t, Quantity, "iap.quantity")
  ANALYTICS(std::string, ProductId, "iap.productId")
  ANALYTICS(std::string, BundleId, "iap.bundleId")
  ANALYTICS(std::string, BonusBundleIds, "iap.bonusBundleIds")
  ANALYTICS(std::string, StoreSpecificId, "iap.storeSpecificId")
  ANALYTICS(std::string, OriginalStoreSpecificId, "iap.originalStoreSpecificId")  // that was asked for
  ANALYTICS(std::string, TransactionId, "iap.transactionId")
  ANALYTICS(std::string, ErrorCode, "iap.errorCode")
  ANALYTICS(bool, IsPurchaseRestoration, "iap.isPurchaseRestoration")
  ANALYTICS(bool, IsTestPurchase, "iap.isTestPurchase")
  ANALYTICS(bool, IsPromo, "iap.isPromo")
  ANALYTICS(std::string, ProductType, "iap.productType")
  ANALYTICS(std::int32_t, Tier, "iap.tier")
  ANALYTICS(std::string, Payload, "iap.payload")  // of the store's receipt
  ANALYTICS(std::string, Placement, "iap.placement")
  ANALYTICS(std::int32_t, OfferId, "iap.offer.id")
  ANALYTICS(std::int32_t, OfferVariantId, "iap.offer.variantId")
  ANALYTICS(std::string, OfferImpressionId, "iap.offer.impressionId")
  ANALYTICS(::Quorvel::OfferType, OfferType, "iap.offer.type")
  ANALYTICS(std::string, GiftBoxId, "iap.giftBox.id")
  ANALYTICS(std::string, GiftBoxRecipients, "iap.giftBox.recipients")
  ANALYTICS(std::string, PurchaseFlowUUID, "iap.purchaseFlowUUID")
  ANALYTICS(std::int32_t, BoardCards, "iap.game.boardCards")
  ANALYTICS(std::int32_t, StockCards, "iap.game.stockCards")

  // What the purchase brought. Its credits and debits stand in this record, too.
  const std::shared_ptr<AnalyticsItemReceivedData>& ItemReceivedData() const { return itemReceivedData_; }
  // The pointer comes by value, so a caller can move its share in or keep one. The data is not
  // const: whoever else holds it can still change it after it was handed over.
  void SetItemReceivedData(std::shared_ptr<AnalyticsItemReceivedData> data);

  // Names what was bought, as the collector's text: {"productId":...,"bundleId":...,"offerId":...}
  std::string ProductBundleId() const;

  // A flag that was never set counts as false, so a record without flags is for money, and one
  // flag set to true is enough to make it not so. Neither ErrorCode nor the price is looked at: a
  // record that carries an error but none of the three flags still gives true.
  bool IsForMoney() const {
    return !IsPromo().value_or(false) && !IsPurchaseRestoration().value_or(false) &&
           !IsTestPurchase().value_or(false);
  }

 private:
  // Null until it is set, so readers of ItemReceivedData() must check it first.
  std::shared_ptr<AnalyticsItemReceivedData> itemReceivedData_;
};

// One step of loading or showing an ad.
struct AnalyticsAdData : AnalyticsData {
  // The three adValue keys must be read together: Value 12500 with CurrencyCode "USD" means 0.0125
  // dollars.
  ANALYTICS(std::string, ClassName, "ad.className")  // of the network that gave the ad
  ANALYTICS(std::string, ResponseId, "ad.responseId")
  ANALYTICS(std::string, Network, "ad.network")
  ANALYTICS(std::string, Type, "ad.type")
  ANALYTICS(std::string, Placement, "ad.placement")
  ANALYTICS(std::string, Message, "ad.message")
  ANALYTICS(std::string, GUID, "ad.guid")
  ANALYTICS(std::string, WaterfallGUID, "ad.waterfallGuid")
  ANALYTICS(std::string, UnitId, "ad.unitId")
  ANALYTICS(std::int32_t, FlowIndex, "ad.flowIndex")
  // What the ad earned: "Unknown", "Estimated", "PublisherProvided" or "Precise", in millionths.
  ANALYTICS(std::string, Precision, "ad.adValue.precision")
  ANALYTICS(std::int64_t, Value, "ad.adValue.value")
  ANALYTICS(std::string, CurrencyCode, "ad.adValue.currencyCode")
};

// How likely the player is to buy, and why that changed.
struct AnalyticsPayerPredictionData : AnalyticsData {
  // Stands before the accessor that uses it, because a member declaration can only name types
  // declared above it.
  enum class UpdateActionType {
    InitializedWithDefaultValue,
    FirebasePredictionChanged,
    Dropdown,
    PayerStateChanged
  };
  ANALYTICS(UpdateActionType, UpdateAction, "payerPrediction.updateAction")
  ANALYTICS(bool, IsExperimentUser, "payerPrediction.isExperimentUser")
  ANALYTICS(bool, IsAdsExperimentUser, "payerPrediction.isAdsExperimentUser")
  ANALYTICS(bool, IsGameDifficultyExperimentUser, "payerPrediction.isGameDifficultyExperimentUser")
  ANALYTICS(bool, PayerState, "payerPrediction.payerState")
  ANALYTICS(double, ClientPercentile, "payerPrediction.clientPercentile")
  ANALYTICS(double, FirebasePercentile, "payerPrediction.firebasePercentile")
};

// The question whether the game may track the player.
struct AnalyticsIdfaData : AnalyticsData {
  // OldState and NewState share one type, so the compiler does not notice when they are swapped.
  ANALYTICS(IdfaPopups, Popup, "idfa.popup")
  ANALYTICS(IdfaActions, Action, "idfa.action")
  ANALYTICS(TrackingStatus, OldState, "idfa.oldState")
  ANALYTICS(TrackingStatus, NewState, "idfa.newState")
  ANALYTICS(std::int32_t, ReminderCount, "idfa.reminderCount")
  ANALYTICS(std::string, Placement, "idfa.placement")
};

// --- offers

struct AnalyticsOfferData : AnalyticsTriggerConfigurableData {
  AnalyticsOfferData() : AnalyticsTriggerConfigurableData("offer") {}
  // The type is written with its namespace because the accessor of the same name hides it inside
  // the struct.
  ANALYTICS(::Quorvel::OfferType, OfferType, "type")
  ANALYTICS(std::string, TierType, "tierType")
  ANALYTICS(std::int32_t, BundlesCount, "bundlesCount")
};

// Built on the base for ends and not on AnalyticsOfferData, so type, tierType and bundlesCount are
// not among its keys.
struct AnalyticsOfferEndData : AnalyticsTriggerConfigurableEndData {
  AnalyticsOfferEndData() : AnalyticsTriggerConfigurableEndData("offer") {}
};

struct AnalyticsOfferConfigurationData : AnalyticsTriggerConfigurationData {
  AnalyticsOfferConfigurationData() : AnalyticsTriggerConfigurationData("offer") {}
  // Plain text here, while AnalyticsOfferData uses the enum for the same key "type".
  ANALYTICS(std::string, Type, "type")
  ANALYTICS(std::string, Skin, "skin")
  ANALYTICS(double, GoldFactor, "goldFactor")
};

// One bundle of an offer.
struct AnalyticsOfferBundleData : AnalyticsOfferData {
  enum class PurchaseType { IAP, InGameCurrency, Free };
  // Not called PurchaseType, as that name already belongs to the enum above.
  ANALYTICS(PurchaseType, BundlePurchaseType, "bundle.purchaseType")
  ANALYTICS(std::string, BundleId, "bundle.id")
  ANALYTICS(std::int32_t, Tier, "bundle.tier")
  ANALYTICS(std::int32_t, TierOffset, "bundle.ladder.tierOffset")
  ANALYTICS(std::int32_t, LadderTier, "bundle.ladder.tier")
  ANALYTICS(std::int32_t, LadderKey, "bundle.ladder.key")
};

struct AnalyticsOfferPurchasedData : AnalyticsOfferBundleData {
  // The purchase record has a transaction id as well, under its own key "iap.transactionId".
  ANALYTICS(std::string, TransactionId, "transactionId")
  ANALYTICS(std::int32_t, PurchaseOrder, "purchaseOrder")  // how often the offer was bought
};

// Extends the bundle and not AnalyticsOfferConfigurationData, so it has the offer's tierType but
// no skin or goldFactor.
struct AnalyticsOfferBundleConfigurationData : AnalyticsOfferBundleData {
  ANALYTICS(std::int32_t, GoldValue, "bundle.goldValue")
  ANALYTICS(Decimal, OldPrice, "bundle.oldPrice")
  ANALYTICS(Decimal, LocalizedPrice, "bundle.localizedPrice")
  ANALYTICS(Decimal, DisplayedBonus, "bundle.displayedBonus")
  ANALYTICS(std::int32_t, GoldPrice, "bundle.goldPrice")
};

}  // namespace Quorvel
