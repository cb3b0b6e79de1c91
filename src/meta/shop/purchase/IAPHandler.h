#pragma once

#include <map>

#include "core/services/Store.h"
#include "core/types/Bundle.h"
#include "engine/scene/Component.h"

namespace Quorvel {

class StoreInProcess;
struct AnalyticsItemReceivedData;
struct PurchaseContext;
class GameConfigurationWrapper;

// The game's side of the store: what products cost there, and the goods for what was paid. A payment that
// nobody waits for stays with the store until the player has reached the map with the servers' configuration
// and the game that he keeps; then it is granted once and shown there. From then on the goods belong to that
// game, and go with it when he takes another device's.
class IAPHandler : public Component, public IStorePrices {
  COMPONENT_BODY(IAPHandler)
 public:
  IAPHandler();
  ~IAPHandler() override;

  bool IsInitialized() const override;
  const StoreProduct* GetProductMeta(std::string_view productId, bool useCache) const override;
  void UpdateDynamicSKUs() override;
  // Under which ids it sells the configured ones.
  std::map<std::string, std::string, std::less<>> DynamicSKUs;

  // Asks the store for money. The goods are in the wallet, and `mark` has noted what belongs to them, before
  // `onEnd` hears of them; it hears of no bundle when nothing was paid or can be given yet, and of an empty
  // one when the store has answered with a payment whose goods he has. It may come late or never: the goods
  // don't depend on anybody who waits. When it answers that nobody does, they are shown on the map.
  using Mark = std::function<void(const Bundle& bought, const std::string& transactionId)>;
  using OnEnd = std::function<bool(const Bundle* bought)>;
  // For whoever has waited long enough: an answer can get lost although the store was paid. Then `onEnd`
  // hears of the goods now.
  using LookAgain = std::function<void()>;
  LookAgain BuyProductID(PurchaseContext purchase, Mark mark, OnEnd onEnd);

  // Credits what was paid. The record is for the caller to fire.
  std::shared_ptr<AnalyticsItemReceivedData> ProvideVirtualGoods(Bundle& bundle,
                                                                 const std::string& transactionId,
                                                                 const PurchaseContext& purchase,
                                                                 bool isOffline, bool isRestored);

  // For goods that nobody waits for any more.
  static void ShowOnMap(const Bundle& bought);

  // For tests and the developer menu. None where a real store is connected.
  StoreInProcess* LocalStore() const { return localStore_.get(); }

 protected:
  void OnWake() override;
  void OnStart() override;
  void OnFrame() override;

 private:
  void NameProducts();
  PurchaseContext Unknown(const StorePayment& payment) const;
  void ProvideWhatIsUnfinished();
  void ProvideLate(const StorePayment& payment);
  // None while the goods can't be given: the store keeps the payment. Empty when they were given before.
  std::optional<Bundle> Provide(const StorePayment& payment, const PurchaseContext& purchase,
                                const Mark& mark, bool isLate);

  std::unique_ptr<StoreInProcess> localStore_;
  std::optional<Service<IStore>> localService_;
  Service<IStorePrices> service_{*this};
  mutable std::map<std::string, std::string, std::less<>> cachedSKUs_;
  std::weak_ptr<const GameConfigurationWrapper> namedOf_;  // whose products the store knows
  bool isBuying_ = false;
  std::vector<StorePayment> unfinished_;  // that nobody waits for
  std::string player_;                    // whose they are
  bool isListed_ = false;                 // the store was asked for his
  bool hasArrived_ = false;               // on the map, with the servers' configuration and a sync behind him
  std::vector<Subscription> subscriptions_;
};

}  // namespace Quorvel
