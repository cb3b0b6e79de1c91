#include "meta/shop/purchase/Purchase.h"

#include "analytics/records/GameRecords.h"
#include "backend/AWSCognitoLambda.h"
#include "core/Assert.h"
#include "framework/config/GameConfiguration.h"
#include "framework/DataFramework.h"
#include "meta/collectables/CollectablesSetting.h"
#include "meta/shop/PopupShop.h"
#include "meta/shop/purchase/IAPHandler.h"
#include "meta/shop/purchase/Price.h"
#include "player/Bundles.h"
#include "player/device/NetworkReachabilityChecker.h"
#include "player/Grant.h"
#include "player/Lookups.h"
#include "player/UserConsumables.h"
#include "player/UserDataBehaviour.h"
#include "player/UserProgress.h"
#include "presentation/flow/ShowAndWait.h"
#include "presentation/flow/WaitFor.h"

namespace Quorvel {
namespace {

// What is paid later comes with the next start, or when the store tells of it.
constexpr double longestForStore = 120, longestForServer = 15, longestForUpload = 5;

bool IsTooLate(const PurchaseOrder& order) { return order.endTime && UtcNow() > *order.endTime; }

// Whether somebody still waits for it. Who was refused may have paid all the same, and hears no second
// answer.
bool Tell(const Answer<PurchaseOutcome>& waiting, PurchaseOutcome outcome) {
  if (waiting.HasCome()) return false;
  waiting.Give(std::move(outcome));
  return waiting.HasCome();
}

std::string RecipientsOf(const PurchaseResult::GiftBox& box) {
  std::vector<std::string> players;
  for (const auto& [player, _] : box.allowedClaimers) players.push_back(player);
  return fmt::format("{}", fmt::join(players, ", "));
}

// Goods and price go in one call. Servers may name what they have sold, as a box that they have drawn.
PurchaseOutcome Book(const PurchaseOrder& order, const SolitaireProduct& product, const Goods& price,
                     const PurchaseResult& result = {}) {
  Assert::IsFalse(product.price.goldMultiplier > 0 && product.price.diamonds > 0,
                  "Price can't be both goldMultiplier and diamonds");
  PurchaseOutcome outcome{PurchaseEnd::Bought, result.bundle.id.empty()
                                                   ? *order.context.sold
                                                   : GrantedBundle(result.bundle, order.context)};
  const auto record =
      GrantRecord(order.reason, "Purchase",
                  product.price.goldMultiplier > 0 ? GrantAction::BuyWithGameCurrency : GrantAction::Bonus);
  record->SetProductId(product.id);
  record->SetCollectablesEventId(Lookups::Progress().Collectables->Id.Value());
  if (result.giftBox) {
    record->SetGiftBoxId(result.giftBox->id);
    record->SetGiftBoxRecipients(RecipientsOf(*result.giftBox));
  }
  Lookups::Wallet().UpdateVirtualGoods(record, outcome.bought, price);
  outcome.bought.id = order.bundle->id;  // by which the seller knows it
  outcome.bought.productId = order.bundle->productId;
  if (order.mark) order.mark(outcome.bought, {});
  return outcome;
}

Routine PayMoney(PurchaseOrder order, Answer<PurchaseOutcome> outcome) {
  DataFramework& services = *DataFramework::Instance();
  if (!services.NetworkReachabilityChecker().IsNetworkReachable()) {
    outcome.Give({PurchaseEnd::Offline, {}});
    co_return;
  }
  const Busy spinner = ShowSpinner();
  const auto onEnd = [outcome](const Bundle* bought) {
    if (!bought) return Tell(outcome, {});
    return Tell(outcome, {IsEmpty(*bought) ? PurchaseEnd::Cancelled : PurchaseEnd::Bought, *bought});
  };
  const auto lookAgain = services.IAPHandler().BuyProductID(order.context, order.mark, onEnd);
  co_yield WaitFor([outcome] { return outcome.HasCome(); }, longestForStore);
  if (!outcome.HasCome()) lookAgain();
  outcome.Refuse();
}

Routine PayGold(PurchaseOrder order, std::shared_ptr<const SolitaireProduct> product,
                Answer<PurchaseOutcome> outcome) {
  const int price = GetGoldPrice(*product);  // that he has tapped, also after the shop
  const auto isTooPoor = [price] { return Lookups::Wallet().CountOf(GoodTypes::Gold) < price; };
  if (isTooPoor()) {
    co_yield ShowAndWait<PopupShop>(std::make_shared<ShopPopupData>());
    if (isTooPoor() || IsTooLate(order)) {
      outcome.Give({isTooPoor() ? PurchaseEnd::Cancelled : PurchaseEnd::TooLate, {}});
      co_return;
    }
  }
  outcome.Give(Book(order, *product, {{GoodTypes::Gold, price}}));
}

// The wallet changes only with the server's answer. One that comes late is booked all the same.
Routine PayDiamonds(PurchaseOrder order, std::shared_ptr<const SolitaireProduct> product,
                    Answer<PurchaseOutcome> outcome) {
  if (Lookups::Wallet().CountOf(GoodTypes::Diamond) < product->price.diamonds) {
    outcome.Give({PurchaseEnd::TooPoor, {}});
    co_return;
  }
  const Busy spinner = ShowSpinner();
  // An upload that comes behind the purchase still holds its price, and the servers may give that back.
  co_yield WaitFor([] { return !Lookups::UserData().IsSyncing(); }, longestForUpload);
  const auto onResult = [order, product, outcome](const PurchaseResult& result) {
    const Goods counted = result.protectedGoods ? result.protectedGoods->goods : Goods();
    Goods before = counted;
    if (result.error.empty()) before.Remove(GoodTypes::Diamond);
    Lookups::Wallet().SyncProtectedGoods(before);
    if (!result.error.empty()) return outcome.Give({});
    const PurchaseOutcome booked =
        Book(order, *product, {{GoodTypes::Diamond, product->price.diamonds}}, result);
    // The servers count the diamonds after the purchase: the price is in it.
    if (const int* left = counted.Find(GoodTypes::Diamond))
      Lookups::Wallet().SyncProtectedGoods({{GoodTypes::Diamond, *left}});
    Lookups::UserData().SaveNow();  // the servers have taken the diamonds
    if (!Tell(outcome, booked)) IAPHandler::ShowOnMap(booked.bought);
  };
  Lookups::Servers().BuyWithVCAsync(
      product->id, {},
      {.OnResult = onResult,
       .OnError = [outcome](const Json&) { outcome.Give({}); },
       .OnException = [outcome](const CloudFrontException&) { outcome.Give({}); }});
  co_yield WaitFor(outcome, longestForServer);
}

}  // namespace

Bundle GrantedBundle(const Bundle& sold, const PurchaseContext& purchase) {
  const auto config = Lookups::Configuration();
  std::vector<Bundle> bonuses;
  for (const std::string& id : purchase.bonusBundleIds) {
    if (const auto bonus = config->GetBundleById(id)) bonuses.push_back(*bonus);
  }
  return config->GetLocalBundleWithBonuses(sold, bonuses, {purchase.goldFactor, purchase.goldValue});
}

Routine Buy(PurchaseOrder order, Answer<PurchaseOutcome> outcome) {
  const auto product = Lookups::Configuration()->GetProductById(order.bundle->productId);
  if (IsTooLate(order)) {
    outcome.Give({PurchaseEnd::TooLate, {}});
    co_return;
  }
  order.context.sold = GrantedBundle(*order.bundle, order.context);
  switch (GetPriceKind(product.get())) {
    case PriceKind::Unsold:
      outcome.Give({});
      break;
    case PriceKind::Money:
      co_yield PayMoney(order, outcome);
      break;
    case PriceKind::Gold:
      co_yield PayGold(order, product, outcome);
      break;
    case PriceKind::Diamonds:
      co_yield PayDiamonds(order, product, outcome);
      break;
    case PriceKind::Free:
      outcome.Give(Book(order, *product, {}));
      break;
  }
}

}  // namespace Quorvel
