#include "analytics/backends/AnalyticsDataDispatcherDynamicPricing.h"

#include "analytics/records/CommerceRecords.h"
#include "backend/AWSCognitoLambda.h"
#include "backend/CredentialsObject.h"
#include "backend/OutsideAnswer.h"
#include "core/services/InitializationReports.h"
#include "core/services/Store.h"
#include "framework/DataFramework.h"
#include "player/configuration/GameConfigBehaviour.h"
#include "presentation/texts/LocalizationInitializer.h"
#include "sdk/services/RuvexService.h"

namespace Quorvel {
namespace {

// The receipt is a document with another one in a text.
std::string GoogleOrderId(const std::string& payload) {
  const auto parse = [](const std::string& text) {
    auto json = Json::Parse(text);
    if (!json) throw std::invalid_argument("The receipt cannot be read: " + json.error().ToText());
    return *std::move(json);
  };
  return parse(parse(payload)["json"].Text())["orderId"].Text();
}

void TrackPurchase(const AnalyticsIAPData& data, const AnalyticsEventArgs&) {
  IPricingClient* client = Service<IPricingClient>::Get();
  if (!data.IsForMoney() || !client) return;
  TrackedPurchase purchase{.Revenue = data.ItemPrice().value().ToDouble(),
                           .Currency = data.Currency().value_or(""),
                           .ProductId = data.StoreSpecificId().value_or(""),
                           .ProductType = data.ProductType().value_or("")};
  const std::string transaction = data.TransactionId().value_or(""), payload = data.Payload().value_or("");
  if (AWSCognitoLambda::GetStoreType() == StoreTypes::GooglePlayStore) {
    purchase.OrderId = GoogleOrderId(payload);
    purchase.Receipt = transaction;
    client->TrackGooglePurchase(purchase);
  } else if (AWSCognitoLambda::GetStoreType() == StoreTypes::AppleAppStore) {
    purchase.OrderId = transaction;
    purchase.Receipt = payload;
    client->TrackIOSPurchase(purchase);
  }
}

}  // namespace

AnalyticsDataDispatcherDynamicPricing::AnalyticsDataDispatcherDynamicPricing(AnalyticsEvents& analytics)
    : AnalyticsDataDispatcherBase(analytics), events_(analytics) {
  FireStateChanged(ClassName, InitializationState::Initializing);
  isInitialized_ = false;
  IPricingClient* client = Service<IPricingClient>::Get();
  if (!client) {
    OnSession(false);
    return;
  }
  const DataFramework& game = *DataFramework::Instance();
  const std::string& country = game.GameConfig().GameConfiguration()->country;
  client->StartSession(
      game.CredentialsObject().Data().PricingServiceAppKey, Kelvora::RuvexManager::GetRUVEX(),
      game.I2LocalizationInitializer().CurrentLanguageCode(), {{"COUNTRY", country.empty() ? "ZZ" : country}},
      OnceOnMainThread(std::function([this, alive = std::weak_ptr(alive_)](bool isStarted) {
        if (!alive.expired()) OnSession(isStarted);
      })));
}

void AnalyticsDataDispatcherDynamicPricing::OnSession(bool isStarted) {
  isInitialized_ = isStarted;
  if (isStarted) {
    if (IStorePrices* prices = Service<IStorePrices>::Get()) prices->UpdateDynamicSKUs();
    events_.PurchaseCurrencySucceeded.Subscribe(this, "OnPurchaseCurrencySucceeded", TrackPurchase);
    InvokeMissingEvents();
  }
  FireStateChanged(ClassName,
                   isStarted ? InitializationState::Initialized : InitializationState::InitializationAborted);
}

}  // namespace Quorvel
