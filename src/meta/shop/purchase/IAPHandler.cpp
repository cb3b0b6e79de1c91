#include "meta/shop/purchase/IAPHandler.h"

#include "analytics/AnalyticsEvents.h"
#include "analytics/backends/AnalyticsDataDispatcherDynamicPricing.h"
#include "analytics/records/CommerceRecords.h"
#include "backend/OutsideAnswer.h"
#include "base/Contains.h"
#include "core/Logger.h"
#include "engine/Engine.h"
#include "engine/platform/Device.h"
#include "framework/config/GameConfiguration.h"
#include "framework/DataFramework.h"
#include "meta/battlepass/BattlePassManager.h"
#include "meta/collectables/CollectablesSetting.h"
#include "meta/offers/OfferSales.h"
#include "meta/piggy/Piggy.h"
#include "meta/piggy/PiggyBankSetting.h"
#include "meta/shop/purchase/Purchase.h"
#include "meta/shop/purchase/StoreInProcess.h"
#include "meta/shop/ShopSales.h"
#include "player/Bundles.h"
#include "player/device/ScreenObserver.h"
#include "player/Grant.h"
#include "player/Lookups.h"
#include "player/UserConsumables.h"
#include "player/UserDataBehaviour.h"
#include "player/UserProgress.h"
#include "player/UserSettings.h"
#include "presentation/popups/PopupManager.h"

namespace Quorvel {

COMPONENT(IAPHandler, Component)

namespace {

PurchasesSetting& Purchases() { return *Lookups::Settings().Purchases; }

// Under which the player saw the offer.
std::optional<std::string> ImpressionOf(const PurchaseContext& purchase) {
  if (purchase.isPiggy) return Lookups::Progress().PiggyBank->ImpressionId.Value();
  const OfferSetting* offer =
      Lookups::Settings().Offers->TryRecoverFromNumeric(purchase.offerId, purchase.offerVariantId);
  return offer ? std::optional(offer->ImpressionId.Value()) : std::nullopt;
}

std::shared_ptr<AnalyticsIAPData> RecordOf(const PurchaseContext& purchase) {
  auto record = std::make_shared<AnalyticsIAPData>();
  const auto product = Lookups::Configuration()->GetProductById(purchase.productId);
  const IStore* store = Service<IStore>::Get();
  const StoreProduct* sold = store ? store->Find(purchase.storeId) : nullptr;
  const int tier = product ? product->price.tier : 0;
  record->SetItemPrice(sold ? sold->Price : PriceOfTier(tier));
  record->SetCurrency(sold ? sold->Currency : "USD");
  if (sold) record->SetItemPriceFormatted(sold->PriceText);
  record->SetQuantity(1);
  record->SetTier(tier);
  record->SetProductId(purchase.productId);
  record->SetBundleId(purchase.bundleId);
  if (!purchase.bonusBundleIds.empty())
    record->SetBonusBundleIds(fmt::format("{}", fmt::join(purchase.bonusBundleIds, ",")));
  record->SetStoreSpecificId(purchase.storeId);
  if (product) record->SetOriginalStoreSpecificId(product->price.storeId);
  record->SetProductType(std::string(NameOf(StoreType::Consumable)));
  record->SetPlacement(purchase.placement);
  record->SetPurchaseFlowUUID(purchase.flowId);
  record->SetBoardCards(purchase.boardCards);
  record->SetStockCards(purchase.stockCards);
  if (purchase.offerId < 0) return record;
  record->SetOfferId(purchase.offerId);
  record->SetOfferVariantId(purchase.offerVariantId);
  record->SetOfferImpressionId(ImpressionOf(purchase));
  record->SetOfferType(purchase.offerType);
  return record;
}

void ReportFailure(const PurchaseContext& purchase, const std::string& why) {
  const auto record = RecordOf(purchase);
  record->SetErrorCode(why);
  Lookups::Analytics().FirePurchaseCurrencyFailed(record);
}

// Where it isn't known what the player was shown, and the configuration has changed since, the product's own
// bundle serves. One that brings nothing is for a newer program, and the payment waits for that.
std::optional<Bundle> BoughtBundle(const PurchaseContext& purchase) {
  if (purchase.sold) return purchase.sold;
  const auto config = Lookups::Configuration();
  auto sold = purchase.bundleId.empty() ? nullptr : config->GetBundleById(purchase.bundleId);
  if (!sold && !purchase.productId.empty()) sold = config->GetBundleByProductId(purchase.productId);
  return sold && !GivesNothing(*sold) ? std::optional(GrantedBundle(*sold, purchase)) : std::nullopt;
}

void NameToStore(const std::vector<std::string>& ids) {
  if (IStore* store = Service<IStore>::Get()) store->Fetch(ids);
}

std::vector<std::string> ConfiguredIds() {
  std::vector<std::string> ids;
  for (const auto& product : Lookups::Configuration()->products) {
    if (!product->price.storeId.empty()) ids.push_back(product->price.storeId);
  }
  return ids;
}

}  // namespace

void IAPHandler::OnWake() {
  if (Service<IStore>::Get()) return;
  const std::filesystem::path& folder = GetEngine().System<Device>().DataFolder();
  localStore_ = std::make_unique<StoreInProcess>(folder.empty() ? folder : folder / "payments.json");
  localService_.emplace(*localStore_);
}

IAPHandler::IAPHandler() = default;
IAPHandler::~IAPHandler() = default;

void IAPHandler::OnStart() {
  IStore& store = *Service<IStore>::Get();
  subscriptions_.push_back(store.Ready.Subscribe([this] {
    Initialized.Raise();
    UpdateDynamicSKUs();
  }));
  subscriptions_.push_back(store.PaidElsewhere.Subscribe([this](const StorePayment& payment) {
    unfinished_.push_back(payment);
    ProvideWhatIsUnfinished();
  }));
}

void IAPHandler::OnFrame() {
  NameProducts();
  ProvideWhatIsUnfinished();
}

// Each answer of the servers makes a new configuration. When it names another player, what the one before has
// paid for stays with the store.
void IAPHandler::NameProducts() {
  const std::shared_ptr<const GameConfigurationWrapper> configuration = Lookups::Configuration();
  if (namedOf_.lock() == configuration) return;
  namedOf_ = configuration;
  const std::string before = std::exchange(player_, configuration->myLinkedCognitoId);
  if (!before.empty() && before != player_) {
    unfinished_.clear();
    isListed_ = false;
  }
  NameToStore(ConfiguredIds());
  UpdateDynamicSKUs();
}

void IAPHandler::UpdateDynamicSKUs() {
  IPricingClient* client = Service<IPricingClient>::Get();
  if (isBuying_ || !IsInitialized() || !client || !AnalyticsDataDispatcherDynamicPricing::IsInitialized() ||
      !Lookups::Configuration()->useDynamicPricingPrices)
    return;
  using Answer = std::expected<IPricingClient::ProductIds, std::string>;
  const std::function answer = [self = Handle<IAPHandler>(this)](Answer ids) {
    if (!self) return;
    if (!ids) return Logger::Log(LogCode::DynamicPricingException, ids.error());
    std::vector<std::string> added;
    for (const auto& [configured, sold] : *ids) added.push_back(sold);
    NameToStore(added);
    self->DynamicSKUs = *std::move(ids);
    // Only now it may be known what he has paid for on another device.
    if (!self->isBuying_) self->isListed_ = false;
  };
  try {
    client->GetProductIds(ConfiguredIds(), OnceOnMainThread(answer));
  } catch (const std::exception& error) {
    Logger::Log(LogCode::DynamicPricingException, error.what());
  }
}

bool IAPHandler::IsInitialized() const {
  const IStore* store = Service<IStore>::Get();
  return store && store->IsReady();
}

const StoreProduct* IAPHandler::GetProductMeta(std::string_view productId, bool useCache) const {
  const IStore* store = Service<IStore>::Get();
  if (!store || !store->IsReady()) return nullptr;
  const auto config = Lookups::Configuration();
  const auto product = config->GetProductById(productId);
  if (!product) return nullptr;
  const std::string& configured = product->price.storeId;
  const auto seen = cachedSKUs_.find(configured);
  const auto mapped = DynamicSKUs.find(configured);
  const bool isMapped = config->useDynamicPricingPrices && mapped != DynamicSKUs.end();
  const StoreProduct* sold = useCache && seen != cachedSKUs_.end() ? store->Find(seen->second)
                             : isMapped                            ? store->Find(mapped->second)
                                                                   : nullptr;
  if (!sold) sold = store->Find(configured);
  // What a button says now is what a purchase will cost, however the mapping changes meanwhile.
  if (sold && (isMapped || !useCache)) cachedSKUs_[configured] = sold->StoreId;
  return sold;
}

IAPHandler::LookAgain IAPHandler::BuyProductID(PurchaseContext purchase, Mark mark, OnEnd onEnd) {
  const StoreProduct* sold = GetProductMeta(purchase.productId, true);
  if (!sold) {
    ReportFailure(purchase, "ProductUnavailable");
    onEnd(nullptr);
    return [] {};
  }
  purchase.storeId = sold->StoreId;
  Purchases().Start(purchase);
  Lookups::UserData().SaveNow();
  Lookups::Analytics().FirePurchaseCurrencyAttempting(RecordOf(purchase));
  const auto onAnswer = [self = Handle<IAPHandler>(this), purchase, mark = std::move(mark),
                         onEnd = std::move(onEnd)](const std::expected<StorePayment, std::string>& payment) {
    if (!self) return;  // the next start finds what was paid
    self->isBuying_ = false;
    if (payment) {
      const std::optional<Bundle> bought = self->Provide(*payment, purchase, mark, false);
      if (!onEnd(bought ? &*bought : nullptr) && bought) ShowOnMap(*bought);
      return;
    }
    // What was started stays known: a parent may agree, and pay, tomorrow.
    ReportFailure(purchase, payment.error());
    onEnd(nullptr);
  };
  isBuying_ = true;
  Service<IStore>::Get()->Buy(purchase.storeId, onAnswer);
  return [self = Handle<IAPHandler>(this), onAnswer, storeId = purchase.storeId] {
    if (self) self->isBuying_ = false;
    const std::vector<StorePayment> payments = Service<IStore>::Get()->Unfinished();
    const auto paid = std::ranges::find(payments, storeId, &StorePayment::storeId);
    if (paid != payments.end()) onAnswer(*paid);
  };
}

std::shared_ptr<AnalyticsItemReceivedData> IAPHandler::ProvideVirtualGoods(Bundle& bundle,
                                                                           const std::string& transactionId,
                                                                           const PurchaseContext& purchase,
                                                                           bool isOffline, bool isRestored) {
  auto record = GrantRecord(isOffline ? "PurchaseOffline" : "Purchase", "Purchase", GrantAction::BuyWithIAP);
  record->SetProductId(purchase.productId);
  record->SetTransactionId(transactionId);
  record->SetIsOfflineRecovery(isOffline);
  record->SetCollectablesEventId(Lookups::Progress().Collectables->Id.Value());
  if (purchase.offerId >= 0) {
    record->SetOfferId(purchase.offerId);
    record->SetOfferVariantId(purchase.offerVariantId);
    record->SetOfferImpressionId(ImpressionOf(purchase));
    record->SetOfferType(purchase.offerType);
    record->SetPurchaseFlowUUID(purchase.flowId);
  }
  // What its popup would have noted.
  if (isRestored && purchase.isPiggy) {
    Piggy::Sell(Placements::None, purchase.offerId);
  } else if (isRestored && purchase.offerId >= 0) {
    OfferSales::NoteRestored(purchase.offerId, purchase.offerVariantId, bundle, transactionId);
  } else if (isRestored && !purchase.bonusBundleIds.empty()) {
    ShopSales::Use(purchase.productId);
  }
  return Lookups::Wallet().UpdateVirtualGoods(record, bundle, {}, {}, false);
}

// Id, goods and what belongs to them lie in the same save. Only when that is on the disk the store may forget
// the payment; one that it still knows afterwards is found again, and granted no second time.
std::optional<Bundle> IAPHandler::Provide(const StorePayment& payment, const PurchaseContext& purchase,
                                          const Mark& mark, bool isLate) {
  IStore& store = *Service<IStore>::Get();
  AnalyticsEvents& analytics = Lookups::Analytics();
  const auto finish = [&] {
    if (!Lookups::UserData().SaveNow()) return;
    store.Finish(payment.transactionId);
    Purchases().Drop(purchase.flowId);
  };
  const auto record = RecordOf(purchase);
  record->SetTransactionId(payment.transactionId);
  record->SetPayload(payment.receipt);
  record->SetIsTestPurchase(payment.isTest);
  record->SetIsPromo(payment.isPromo);
  record->SetIsPurchaseRestoration(payment.isRestored);
  if (Purchases().IsGranted(payment.transactionId)) {
    analytics.FirePurchaseCurrencyDuplicated(record);
    finish();
    return Bundle();
  }
  auto bought = BoughtBundle(purchase);
  if (!bought) {
    Logger::Log(LogCode::ServerBundleComparison, "Nothing to grant for the payment of " + payment.storeId);
    return std::nullopt;
  }
  if (Contains(bought->immediateGoods, ImmediateGoodTypes::BattlePassGoldenActivation) &&
      !IsBattlePassActive()) {
    Logger::Log(LogCode::PendingPurchaseError, "a golden pass was paid when no pass ran", bought->id);
    return std::nullopt;
  }
  Purchases().MarkGranted(payment.transactionId);
  const auto goods = ProvideVirtualGoods(*bought, payment.transactionId, purchase, isLate, isLate);
  if (mark) mark(*bought, payment.transactionId);
  record->SetItemReceivedData(goods);
  if (isLate) analytics.FirePurchaseCurrencyOfflineHandled(record);
  analytics.FirePurchaseCurrencySucceeded(record);
  analytics.FireItemReceived(goods);
  Lookups::Settings().UpdatePayerState(record->Tier().value_or(0), purchase.bundleId, purchase.productId,
                                       purchase.isPiggy);
  finish();
  return *std::move(bought);
}

// Not into a game that the servers' may still replace, and not by a configuration that doesn't know what was
// sold.
void IAPHandler::ProvideWhatIsUnfinished() {
  DataFramework& services = *DataFramework::Instance();
  if (!IsInitialized() || !services.IsStarted()) return;
  if (!services.UserData().MayReceiveGoods()) return;
  hasArrived_ |= services.ScreenObserver().IsMenuScreen();
  if (!hasArrived_) return;
  if (!isListed_ && !isBuying_) {  // the store also lists what a popup waits for
    isListed_ = true;
    for (const StorePayment& payment : Service<IStore>::Get()->Unfinished()) {
      if (!Contains(unfinished_, payment.transactionId, &StorePayment::transactionId))
        unfinished_.push_back(payment);
    }
  }
  for (const StorePayment& payment : std::exchange(unfinished_, {})) ProvideLate(payment);
}

// What a store tells of a payment that this installation knows nothing about.
PurchaseContext IAPHandler::Unknown(const StorePayment& payment) const {
  PurchaseContext purchase{.storeId = payment.storeId};
  auto product = Lookups::Configuration()->GetProductByStoreId(payment.storeId);
  for (const auto& [configured, sold] : DynamicSKUs) {
    if (!product && sold == payment.storeId)
      product = Lookups::Configuration()->GetProductByStoreId(configured);
  }
  if (product) purchase.productId = product->id;
  return purchase;
}

void IAPHandler::ProvideLate(const StorePayment& payment) {
  const PurchaseContext purchase = Purchases().Find(payment.storeId).value_or(Unknown(payment));
  if (const auto bought = Provide(payment, purchase, {}, true)) ShowOnMap(*bought);
}

void IAPHandler::ShowOnMap(const Bundle& bought) {
  if (HasAnyGoods(bought, 0))
    PopupManager::Instance().ShowBundlePopups(bought, {.waitForMenu = true, .wasBoughtInShop = true});
}

}  // namespace Quorvel
