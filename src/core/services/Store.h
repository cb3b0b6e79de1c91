#pragma once

#include <expected>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Decimal.h"
#include "base/Event.h"
#include "core/services/Service.h"

namespace Quorvel {

// What a store sells for money, in the player's currency.
struct StoreProduct {
  std::string StoreId;
  std::string PriceText;  // "4,99 €"
  Decimal Price;
  std::string Currency;  // "EUR"
};

// Money that was paid. The store keeps it, however the program ends, until the game finishes it.
struct StorePayment {
  std::string storeId;
  std::string transactionId;  // never empty, and no other payment has it
  // {"json": "...", "signature": "..."}, both as the store's library gives them, else reports lack the
  // purchase. For other kinds of stores src/app/README.md tells where their forms stand.
  std::string receipt;
  bool isTest = false, isPromo = false, isRestored = false;  // nobody earned anything with such a one now
};

// The store of the platform. Everything happens on the main thread.
class IStore {
 public:
  virtual ~IStore() = default;
  // True once the prices of what was named first and the unfinished payments are here, and after a while also
  // where there is no store or no network: the battle pass, the piggy bank, offers and what the shop sells
  // for diamonds wait for it.
  virtual bool IsReady() const = 0;
  Event<> Ready;  // once

  // Names what the game sells, so that the store can find the prices: with each configuration, the first
  // before it is ready, and again when a pricing service adds others. What was named earlier stays.
  virtual void Fetch(const std::vector<std::string>& storeIds) = 0;
  virtual const StoreProduct* Find(std::string_view storeId) const = 0;  // none that it doesn't list
  // Answers once, in its own time, or never. Without a payment it says why, in a word of its own for reports.
  // So also at once while a parent or a bank thinks, as the player waits under a spinner: their yes comes
  // through PaidElsewhere.
  using OnPaid = std::function<void(const std::expected<StorePayment, std::string>& payment)>;
  virtual void Buy(const std::string& storeId, OnPaid onEnd) = 0;

  // Of the player whom the latest configuration names. The game asks anew when that is another one, perhaps
  // only once for each: what the client learns of later also goes through PaidElsewhere.
  virtual std::vector<StorePayment> Unfinished() const = 0;
  // Nobody asks again: the client repeats it until the store has taken it, which may else refuse to sell the
  // product once more.
  virtual void Finish(const std::string& transactionId) = 0;
  Event<const StorePayment&> PaidElsewhere;  // that no call of Buy waits for any more, or never did
};

// What things cost for money, as the whole game reads it.
class IStorePrices {
 public:
  virtual ~IStorePrices() = default;
  // Whether anybody provides them, and can be asked.
  static bool AreReady() {
    const IStorePrices* prices = Service<IStorePrices>::Get();
    return prices && prices->IsInitialized();
  }
  // Whether the store can be asked. Also true where there is none: then it lists nothing.
  virtual bool IsInitialized() const = 0;
  Event<> Initialized;  // once
  // By the product's id in the configuration; none while its price is unknown. With `useCache` a price that
  // the player has seen stays.
  virtual const StoreProduct* GetProductMeta(std::string_view productId, bool useCache) const = 0;
  // Asks the pricing service under which ids the store sells the products to this player. Nothing while he
  // buys something, or before the service, the store and the configuration allow it.
  virtual void UpdateDynamicSKUs() = 0;
};

}  // namespace Quorvel
