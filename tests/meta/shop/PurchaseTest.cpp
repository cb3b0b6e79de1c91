/*
 * Runs purchases from the tap to the goods, for store money, gold, diamonds and free bundles, and
 * compares the wallet, the popup in front, the logs and the store's list of unfinished payments
 * with what is expected. The fixture replaces the shop's contents and plays the server for
 * diamonds, while the store is either the one inside the program or a substitute whose answers the
 * test controls. Nothing moves until a test steps the scene, so the order of setting a behaviour,
 * tapping, waiting and checking matters throughout. The later tests end and restart the game on
 * one folder, or change who plays, to follow a payment that is still with the store.
 */
#include <gtest/gtest.h>

#include <thread>

#include "analytics/AnalyticsDataDispatcher.h"
#include "analytics/backends/AnalyticsDataDispatcherDynamicPricing.h"
#include "analytics/records/CommerceRecords.h"
#include "backend/ComposedErrorCode.h"
#include "backend/local/LocalBackend.h"
#include "backend/Network.h"
#include "base/Files.h"
#include "base/Random.h"
#include "core/Encryption.h"
#include "core/extension/Extensions.h"
#include "core/services/PreferenceStore.h"
#include "framework/config/GameConfiguration.h"
#include "framework/MainThreadDispatcher.h"
#include "meta/battlepass/BattlePassManager.h"
#include "meta/shop/PopupShop.h"
#include "meta/shop/purchase/IAPHandler.h"
#include "meta/shop/purchase/Price.h"
#include "meta/shop/purchase/PurchasesSetting.h"
#include "meta/shop/purchase/StoreInProcess.h"
#include "meta/shop/ShopSales.h"
#include "player/configuration/GameConfigBehaviour.h"
#include "player/device/ScreenObserver.h"
#include "player/EncryptedJsonFileStorage.h"
#include "player/SaveFile.h"
#include "player/SyncPopups.h"
#include "player/UserConsumables.h"
#include "player/UserDataBehaviour.h"
#include "player/UserSettings.h"
#include "presentation/popups/PopupManager.h"
#include "tests/backend/LoginFakes.h"
#include "tests/kit/ChangedConfiguration.h"
#include "tests/kit/Complaints.h"
#include "tests/kit/MenuScene.h"
#include "tests/kit/RunningPass.h"
#include "tests/kit/RunningQuest.h"
#include "tests/kit/Says.h"
#include "tests/kit/StoppedClock.h"

using namespace Quorvel;

namespace {

using enum GoodTypes;
using Behaviour = StoreInProcess::Behaviour;

// A shop that sells a wildcard for each kind of price: 4.99, 500 gold, 10 diamonds, nothing.
struct PurchaseTest : testing::Test, MenuScene {
  // Opens the scene first, because the rest works on the configuration of a running game. One id
  // names the product, the bundle and the shop row alike, so a test can pass "Gold" to any of the
  // three lookups.
  explicit PurchaseTest() {
    Open(8);
    const auto config = Lookups::Configuration();
    const auto sell = [&](const std::string& id, SolitaireProduct::Price price) {
      config->products.push_back(std::make_shared<SolitaireProduct>(id, std::move(price)));
      config->bundles.push_back(
          std::make_shared<Bundle>(Bundle{.id = id, .productId = id, .goods = {{Wildcard, 1}}}));
      config->userInterface.shop.products.push_back({.bundleId = id});
    };
    // Without this the shipped rows would stand before the four sold here. Tests count on the
    // order of the calls below: the first price button is Money, and the one at index 2 is
    // Diamonds.
    config->userInterface.shop.products.clear();
    sell("Money", {.storeId = "wildcard", .tier = 5});
    sell("Gold", {.goldMultiplier = 0.1659});
    sell("Diamonds", {.diamonds = 10});
    sell("Free", {});
    config->PrepareData();
    // The store sells only what it has been told of, so this comes after the products are added.
    // Tests that add a product with a store id, such as "dear" or "pass", call it again.
    Store().ListProducts(*config);
    Network::Current().Local().Offer("BuyWithVC", [this](const Json& parameters, const LocalPlayer&) {
      // Counted before the refusal, so a refused request counts as well as a granted one.
      ++ServerCalls;
      if (Refuses) return LocalBackend::Refuse(ErrorCodes::genericPurchaseError, "Refused", "no");
      Json result;
      // An empty error is what marks the purchase as granted. Other tests write their own answer
      // with a text here to have it turned down.
      result.Set("error", "");
      result.Set("sku", parameters["productId"]);
      return LocalBackend::Answer(result);
    });
  }
  // The table test gives the device a callback that refers to its local variables. It is replaced
  // here, while the scene still exists, since the destructor of the derived class runs before
  // those of its bases.
  ~PurchaseTest() override { World.System<Device>().Connect({}); }

  // What nobody waits for is shown there.
  void ComeToMap() {
    World.LoadScene("Menu");
    World.SetActiveScene("Menu");
  }
  // And granted from then on.
  void ComeToSyncedMap() {
    ComeToMap();
    Lookups::UserData().SyncWithServer();
    Wait(1);
  }

  static StoreInProcess& Store() { return *DataFramework::Instance()->IAPHandler().LocalStore(); }
  static int Has(GoodTypes good) { return Lookups::Wallet().CountOf(good); }
  // Sets the amounts instead of adding to them, and empties the wildcards, so Has(Wildcard)
  // afterwards is the number granted since this call. Other goods, such as CardDraw, keep their
  // value and have to be reset by the test that counts them.
  static void Give(int gold, int diamonds) {
    Lookups::Wallet()[Gold].SetValue(gold);
    Lookups::Wallet()[Diamond].SetValue(diamonds);
    Lookups::Wallet()[Wildcard].SetValue(0);
  }
  // Gives an empty string when no popup is open, so a comparison with "" checks that everything
  // has been closed.
  static std::string OnTop() {
    const PopupBase* popup = PopupManager::Instance().GetCurrentPopup();
    return popup ? std::string(popup->Class().Name) : "";
  }
  PopupShop& OpenShop() {
    auto* shop = PopupManager::Instance().ShowPopup<PopupShop>(std::make_shared<ShopPopupData>());
    Wait(1);
    return *shop;
  }
  // The store and the server answer in their own time.
  void WaitForEnd(const PopupShop& shop) {
    // Stops as soon as the shop is done. The limit of 1200 steps turns a purchase that never ends
    // into failed expectations instead of a test that hangs. The wait after it gives the popup
    // with the result time to come up.
    for (int i = 0; i < 1200 && shop.IsBuying(); ++i) Step(1);
    Wait(1);
  }

  // Concerns the server for diamonds alone. The store for money has its own switch in
  // Store().Next, so a test of both has to set both.
  bool Refuses = false;
  int ServerCalls = 0;
};

// The end of an offer, which the shop itself doesn't have.
struct Offer : PopupShop {
  // The member is named through Offer because a derived class may name a protected member of its
  // base. The resulting pointer works on the given shop although that isn't an Offer. An empty
  // value takes the end away again.
  static void End(PopupShop& shop, std::optional<DateTime> when) {
    static_cast<PopupPurchaseBase&>(shop).*(&Offer::endPurchaseTime_) = when;
  }
};

// The cases run one after another in the same scene, so each round has to close whatever it
// opened. A popup left over would be taken for the result of the next round.
TEST_F(PurchaseTest, EveryWayOutLeavesWalletButtonsAndNextPopupRight) {
  // Refused comes from the store for money and from the server for diamonds. TooPoor means one
  // coin or one diamond short, and TooLate an offer that ends between the opening of the shop and
  // the tap.
  enum Outcome { Bought, Refused, TooPoor, Offline, TooLate };
  struct Case {
    const char* Price;
    Outcome How;
    int Gold, Diamonds, Wildcards;  // afterwards, of 500, 10 and 0
    const char *Next, *Term;        // and what it says
  };
  const Case cases[] = {
      {"Money", Bought, 500, 10, 1, "PopupGoodsReceived", "shop_purchase"},
      {"Money", Refused, 500, 10, 0, "PopupError", "shop_purchase_fail_message"},
      {"Money", Offline, 500, 10, 0, "PopupError", "generic_server_unreachable_title"},
      {"Money", TooLate, 500, 10, 0, "PopupError", "pu_offer_expired"},
      {"Gold", Bought, 0, 10, 1, "PopupGoodsReceived", "shop_purchase"},
      {"Gold", TooPoor, 499, 10, 0, "PopupShop", "shop_header"},
      {"Gold", Offline, 0, 10, 1, "PopupGoodsReceived", "shop_purchase"},
      {"Gold", TooLate, 500, 10, 0, "PopupError", "pu_offer_expired"},
      {"Diamonds", Bought, 500, 0, 1, "PopupGoodsReceived", "shop_purchase"},
      {"Diamonds", Refused, 500, 10, 0, "PopupError", "shop_purchase_fail_message"},
      {"Diamonds", TooPoor, 500, 9, 0, "PopupError", "shop_purchase_tooFewDiamonds"},
      // The server is a part of the program.
      {"Diamonds", Offline, 500, 0, 1, "PopupGoodsReceived", "shop_purchase"},
      {"Diamonds", TooLate, 500, 10, 0, "PopupError", "pu_offer_expired"},
      {"Free", Bought, 500, 10, 1, "PopupGoodsReceived", "shop_purchase"},
      {"Free", Offline, 500, 10, 1, "PopupGoodsReceived", "shop_purchase"},
      {"Free", TooLate, 500, 10, 0, "PopupError", "pu_offer_expired"},
  };
  for (const Case& one : cases) {
    SCOPED_TRACE(fmt::format("{}, outcome {}", one.Price, static_cast<int>(one.How)));
    const bool isGold = one.Price == std::string("Gold");
    // One less than the price is the closest case that must fail: 499 of 500 gold, or 9 of 10
    // diamonds. The other currency stays at its full amount, which shows that it isn't touched.
    Give(one.How == TooPoor && isGold ? 499 : 500, one.How == TooPoor && !isGold ? 9 : 10);
    Refuses = one.How == Refused;
    // Store and server are set alike, and the kind of price decides which of them is asked. Gold
    // and free bundles ask neither, which is why the table has no refusal for them.
    Store().Next = Refuses ? Behaviour::Refuses : Behaviour::Sells;
    World.System<Device>().Connect(
        {.Reach = [&] { return one.How == Offline ? Reachability::None : Reachability::LocalNetwork; }});
    PopupShop& shop = OpenShop();
    // Set after the shop is open, so the end is noticed by the purchase and not by the opening.
    if (one.How == TooLate) Offer::End(shop, UtcNow() - std::chrono::seconds(1));
    shop.BuyBundle(Lookups::Configuration()->GetBundleById(one.Price));
    shop.OnCloseButtonClicked();  // not while it buys
    {
      // Lives only in this block, so the lines it gathers are those logged while the purchase
      // runs. A refusal by the store is no complaint, but the server's own code logs one line when
      // it refuses diamonds.
      Complaints heard;
      WaitForEnd(shop);
      const bool isLogged = Refuses && one.Price == std::string("Diamonds");  // by the server's side
      EXPECT_EQ(heard.Lines.size(), isLogged ? 1u : 0u);
      EXPECT_EQ(heard.Take().starts_with("[logCode:LambdaHandledError]"), isLogged);
    }
    // Has to be an ASSERT, because the next line dereferences the current popup, which is null
    // when nothing is open.
    ASSERT_EQ(OnTop(), one.Next);
    EXPECT_TRUE(Says(*PopupManager::Instance().GetCurrentPopup(), Translate(one.Term)));
    // The popup in front is a second shop, opened for the missing gold, and the purchase still
    // waits behind it. Closing it with 499 gold ends the purchase without a message, so the first
    // shop is in front again and the wallet is unchanged.
    if (one.How == TooPoor && isGold) {  // coming back with enough gold buys it, else nothing is said
      PopupManager::Instance().GetCurrentPopup()->OnCloseButtonClicked();
      WaitForEnd(shop);
    }
    EXPECT_EQ(Has(Gold), one.Gold);
    EXPECT_EQ(Has(Diamond), one.Diamonds);
    EXPECT_EQ(Has(Wildcard), one.Wildcards);
    EXPECT_FALSE(DataFramework::Instance()->ShowSpinner());
    ASSERT_NE(OnTop(), "");
    if (OnTop() != "PopupShop") PopupManager::Instance().GetCurrentPopup()->OnCloseButtonClicked();
    Wait(1);
    // The shop stays open after a success and after an error, and the tap on close during the
    // purchase had no effect. Only an offer that has ended takes its shop with it.
    EXPECT_EQ(shop.IsOpen(), one.How != TooLate);
    EXPECT_TRUE(shop.PopupCanvasGroup()->Interactable());
    Offer::End(shop, std::nullopt);
    shop.OnCloseButtonClicked();
    Wait(1);
    EXPECT_EQ(OnTop(), "");
  }
  // The three are the diamond cases Bought, Refused and Offline. TooPoor and TooLate end before
  // the request, and the other prices don't go to the server at all.
  EXPECT_EQ(ServerCalls, 3) << "nobody asks a server for what he can't pay";
}

TEST_F(PurchaseTest, EachRowSaysWhatItCosts) {
  const PopupShop& shop = OpenShop();
  const auto buttons = shop.Object().AllBelow<PriceButton>();
  // The text for money is what the store says, not something worked out from the configuration.
  // The other three are formatted by the game, in the order in which the fixture sells them.
  const std::string prices[] = {Store().Find("wildcard")->PriceText, Extension::AsGoldCoinString(500),
                                Extension::AsDiamondString(10), Translate("free_cost")};
  // The loop below uses the index for both lists, so a different number of buttons must end the
  // test here.
  ASSERT_EQ(buttons.size(), std::size(prices));
  for (std::size_t i = 0; i < buttons.size(); ++i) EXPECT_TRUE(Says(*buttons[i], prices[i]));
}

// Follows a purchase that pauses for lack of gold: 100 are there, 500 are needed, and a second
// shop opens. With 600 at its closing the purchase goes on by itself and leaves 600 - 500 = 100.
TEST_F(PurchaseTest, GoldFromTheShopBuysWhatWasWanted) {
  Give(100, 0);
  PopupShop& shop = OpenShop();
  shop.BuyBundle(Lookups::Configuration()->GetBundleById("Gold"));
  Wait(1);
  // Stands for gold bought in the second shop. It must come before the closing, since the wallet
  // is looked at again when that shop is gone.
  Lookups::Wallet()[Gold].SetValue(600);
  PopupManager::Instance().GetCurrentPopup()->OnCloseButtonClicked();
  WaitForEnd(shop);
  EXPECT_EQ(Has(Gold), 100);
  EXPECT_EQ(Has(Wildcard), 1);
}

// Compares the wallet after each purchase with a simple count kept beside it, so a coin lost or
// taken twice shows in the round where it happens. The fixed seed makes a failing round come back
// in the next run.
TEST_F(PurchaseTest, AThousandPurchasesAddUp) {
  Random random(7);
  // The gold is enough for 800 purchases, and about a quarter of 1000 are for gold, so the count
  // below has no case for too little of it. The diamonds are enough for just 200, and running out
  // of them is expected and handled.
  int gold = 400'000, diamonds = 2'000, wildcards = 0;
  Give(gold, diamonds);
  Log::SetEcho(false);  // servers that refuse are logged
  for (int i = 0; i < 1000; ++i) {
    const int kind = random.Next(0, 4);
    Refuses = random.Next(0, 3) == 0;
    Store().Next = Refuses ? Behaviour::Refuses : Behaviour::Sells;
    const char* price = std::array{"Money", "Gold", "Diamonds", "Free"}[static_cast<std::size_t>(kind)];
    const Answer<PurchaseOutcome> outcome;
    PurchaseOrder order{.bundle = Lookups::Configuration()->GetBundleById(price)};
    // Buy is called here without a shop, so the test fills in the ids that say what is bought.
    order.context.productId = order.context.bundleId = price;
    DataFramework::Instance()->MainThreadDispatcher().StartRoutine(Buy(order, outcome));
    // Allows 600 steps of 0.1 for one purchase and stops early when the outcome is there.
    for (int frame = 0; frame < 600 && !outcome.HasCome(); ++frame) World.Step(0.1);
    const bool isMoney = kind == 0, isGold = kind == 1, isDiamonds = kind == 2;
    // A refusal counts only where somebody is asked. With Refuses set, a gold purchase still gives
    // 1 wildcard for 500 gold, while one for money or diamonds changes nothing. Diamonds also fail
    // when fewer than 10 are left.
    const bool isBought = !(Refuses && (isMoney || isDiamonds)) && !(isDiamonds && diamonds < 10);
    if (isBought) wildcards += 1, gold -= isGold ? 500 : 0, diamonds -= isDiamonds ? 10 : 0;
    ASSERT_EQ(std::tuple(Has(Gold), Has(Diamond), Has(Wildcard)), std::tuple(gold, diamonds, wildcards)) << i;
  }
  Log::SetEcho(true);
}

// The pricing service answers while a popup is open, or thinks again.
TEST_F(PurchaseTest, AProductIsBoughtUnderTheIdWhosePriceItsButtonHasSaid) {
  const auto config = Lookups::Configuration();
  // The store must list "dear" too, or the mapping set up below would lead to a product that it
  // can't find.
  config->products.push_back(
      std::make_shared<SolitaireProduct>("Dear", SolitaireProduct::Price{.storeId = "dear", .tier = 20}));
  Store().ListProducts(*config);
  config->useDynamicPricingPrices = true;
  IAPHandler& prices = DataFramework::Instance()->IAPHandler();
  // Replaces the whole mapping, where an empty text means none, and returns the store id for Money
  // under it. The second argument of GetProductMeta is false for a button that is just being
  // drawn, and true for a purchase, which has to stay with the id that the button showed.
  const auto idWhere = [&](std::string_view mapped, bool isButton) {
    prices.DynamicSKUs.clear();
    if (!mapped.empty()) prices.DynamicSKUs["wildcard"] = mapped;
    // An offer asks for the price after the mapping has changed. That question must not replace
    // the id remembered from the button.
    if (!isButton) EXPECT_TRUE(HasPrice(config->GetProductById("Money").get())) << "as an offer asks";
    return prices.GetProductMeta("Money", !isButton)->StoreId;
  };
  // Covers a mapping that appears, one that vanishes and one that changes. In the first, the
  // button shows "wildcard", the service then maps it to "dear", and the purchase still has to use
  // "wildcard".
  for (const auto& [before, after] : {std::pair("", "dear"), {"dear", ""}, {"dear", "wildcard"}}) {
    const std::string seen = idWhere(before, true);
    EXPECT_EQ(seen, *before ? before : "wildcard");
    EXPECT_EQ(idWhere(after, false), seen) << before << " -> " << after;
  }
}

// A store that sells what the game names, and nothing else.
struct ListingStore : IStore {
  bool IsReady() const override { return IsThere; }
  // Knows an id from the moment it is asked for and forgets none, so Find returns null exactly for
  // what the game hasn't named.
  void Fetch(const std::vector<std::string>& storeIds) override {
    for (const std::string& id : storeIds) Listed[id] = {.StoreId = id};
  }
  const StoreProduct* Find(std::string_view storeId) const override {
    const auto found = Listed.find(storeId);
    return found == Listed.end() ? nullptr : &found->second;
  }
  // Nothing is decided here. The callback is kept until the test calls Answer, so the purchase
  // stays open as long as the test likes.
  void Buy(const std::string& storeId, OnPaid onEnd) override {
    Bought = storeId;
    Answer = std::move(onEnd);
  }
  std::vector<StorePayment> Unfinished() const override { return Payments; }
  // Drops the whole list whatever id is given, which is enough for tests that keep one payment in
  // it.
  void Finish(const std::string&) override { Payments.clear(); }

  // The transparent std::less<> lets Find search with a string_view without making a string of it.
  std::map<std::string, StoreProduct, std::less<>> Listed;
  std::vector<StorePayment> Payments;
  bool IsThere = false;
  std::string Bought;
  OnPaid Answer;
  // Declared last, so the members above are initialised by the time the object is made known as
  // the store.
  Service<IStore> Provided{*this};
};

// Sells each product under an id of the player's own, and answers on threads of its own.
struct PersonalPrices : IPricingClient {
  // The answer comes on a foreign thread, but the join holds this call until it has been given.
  // That tests the change of threads without leaving the order to chance.
  void StartSession(const std::string&, const std::string&, const std::string&,
                    const OrderedMap<std::string, std::string>&, std::function<void(bool)> answer) override {
    std::thread(answer, true).join();
  }
  void GetProductIds(const std::vector<std::string>& configured,
                     std::function<void(std::expected<ProductIds, std::string>)> answer) override {
    // The number becomes part of the ids: the first question maps "a" to "a-1" and the second to
    // "a-2". An id thus tells which answer the game is using.
    ++Questions;
    std::expected<ProductIds, std::string> ids;
    for (const std::string& id : configured) (*ids)[id] = fmt::format("{}-{}", id, Questions);
    if (IsFailing) ids = std::unexpected("closed");
    // Answers twice to show that a repeated answer does no harm. The thread refers to local
    // variables, so it has to be joined before they go.
    std::thread([&] { answer(ids), answer(ids); }).join();
  }
  void TrackGooglePurchase(const TrackedPurchase&) override {}
  void TrackIOSPurchase(const TrackedPurchase&) override {}
  int Questions = 0;
  bool IsFailing = false;
  Service<IPricingClient> Provided{*this};
};

// Follows one product from its configured id to the id that the service has for this player. It
// also shows that a payment under an id not yet known is kept until that id can be matched.
TEST(PricingService, SellsProductsUnderTheIdsThatItHasForThePlayer) {
  // Store and service come before the scene, so the game finds them when it opens, and they are
  // destroyed after it.
  ListingStore store;
  PersonalPrices service;
  MenuScene map;
  map.Open(8);
  DataFramework::Instance()->ScreenObserver().SetCurrentSceneName("Menu");
  Lookups::UserData().SyncWithServer();
  map.Wait(1);
  const auto config = Lookups::Configuration();
  const auto sold =
      std::ranges::find_if(config->products, [](const auto& one) { return !one->price.storeId.empty(); });
  const std::string product = (*sold)->id, configured = (*sold)->price.storeId;
  IAPHandler& shop = DataFramework::Instance()->IAPHandler();
  const auto idOf = [&](bool isSeen) { return shop.GetProductMeta(product, isSeen)->StoreId; };
  const AnalyticsDataDispatcherDynamicPricing session(map.Analytics());
  map.Wait(0.1);
  const int gold = Lookups::Wallet()[GoodTypes::Gold].Value();
  // The id ends in "-1", which is what the service will give in its first answer. Until then no
  // product fits this payment, so it is neither granted nor finished.
  store.Payments = {
      {.storeId = configured + "-1", .transactionId = "of another device", .receipt = R"({"json":"{}"})"}};
  Complaints heard;
  store.IsThere = true;
  EXPECT_EQ(idOf(false), configured) << "the store was told of what is configured";
  store.Ready.Raise();
  map.Wait(0.1);
  EXPECT_EQ(service.Questions, 0) << "the configuration wants no such prices";
  EXPECT_EQ(store.Payments.size(), 1u) << "nobody knows yet what was paid for";
  EXPECT_TRUE(heard.Take().contains("Nothing to grant"));
  EXPECT_EQ(Lookups::Wallet()[GoodTypes::Gold].Value(), gold);

  config->useDynamicPricingPrices = true;
  shop.UpdateDynamicSKUs();
  // The service has answered by now, since its thread is joined inside the call. The new ids still
  // take effect only when the scene runs again. Asking with false also counts as a button showing
  // the configured id, which the check after the wait relies on.
  EXPECT_EQ(idOf(false), configured) << "the answer counts on the game's own thread";
  map.Wait(0.1);
  EXPECT_EQ(idOf(true), configured) << "a button has said so";
  EXPECT_EQ(idOf(false), configured + "-1");
  EXPECT_TRUE(store.Payments.empty());
  // The ids are known now, so the payment that lay there is granted and finished. It gives 3000
  // gold once, although the service answered twice.
  EXPECT_EQ(Lookups::Wallet()[GoodTypes::Gold].Value() - gold, 3000);

  // Goes through under the service's id. While it is open, a request for new ids is passed over,
  // since they could change what is being bought, and the number of questions stays at 1.
  shop.BuyProductID({.flowId = "1", .productId = product}, {}, [](const Bundle*) { return true; });
  EXPECT_EQ(store.Bought, configured + "-1");
  shop.UpdateDynamicSKUs();
  EXPECT_EQ(service.Questions, 1) << "he is buying something";
  // Ends the purchase. Without this the next update would be passed over too, and the failure
  // below would not be reached.
  store.Answer(std::unexpected("UserCancelled"));

  service.IsFailing = true;
  shop.UpdateDynamicSKUs();
  map.Wait(0.1);
  EXPECT_EQ(service.Questions, 2);
  EXPECT_EQ(heard.Take(), "[logCode:DynamicPricingException]:[logMessage:closed]:[logDetails:]");
  // A failed answer leaves the earlier ids in place, so the product is still sold under "-1" and
  // doesn't fall back to the configured id.
  EXPECT_EQ(idOf(false), configured + "-1");
}

// A store that answers when the test wants it to, and as often.
struct ModeratedStore : IStore {
  // Takes the prices from a real store and keeps the buying to itself. The real one is held by
  // reference and has to outlive this object.
  explicit ModeratedStore(const IStore& real) : Real(real) {}
  bool IsReady() const override { return IsThere; }
  // Needs to do nothing, because the real store behind Find already knows the products.
  void Fetch(const std::vector<std::string>&) override {}
  const StoreProduct* Find(std::string_view storeId) const override { return Real.Find(storeId); }
  // The callback stays after it has been called, so a test can answer one purchase several times,
  // as a refusal followed by a payment.
  void Buy(const std::string&, OnPaid onEnd) override { Answer = std::move(onEnd); }
  // Lists nothing, so goods can reach the wallet only through Answer and not through a search for
  // payments left over.
  std::vector<StorePayment> Unfinished() const override { return {}; }
  void Finish(const std::string&) override { ++Finished; }

  const IStore& Real;
  bool IsThere = true;
  OnPaid Answer;
  int Finished = 0;
  Service<IStore> Provided{*this};
};

TEST_F(PurchaseTest, TheShopIsEmptyUntilTheStoreIsReady) {
  ModeratedStore store(Store());
  // Must be set before the shop opens, since the shop shows its message instead of the rows at
  // that moment.
  store.IsThere = false;
  const PopupShop& shop = OpenShop();
  const std::string why = ComposedErrorCode(ErrorCodes::iapHandlerNotInitialized).Localize(true);
  EXPECT_TRUE(Says(shop, why));
  EXPECT_FALSE(shop.Object().GetBelow<PriceButton>());
  store.IsThere = true;
  // The shop is already open and isn't opened again. The event alone has to replace the message
  // with the rows.
  DataFramework::Instance()->IAPHandler().Initialized.Raise();
  EXPECT_FALSE(Says(shop, why));
  EXPECT_TRUE(shop.Object().GetBelow<PriceButton>());
}

TEST_F(PurchaseTest, WhoeverIsRefusedAndHasPaidAllTheSameGetsAndSeesItOnce) {
  Give(0, 0);
  // When the payment comes, the purchase has long ended with an error and no shop waits for it.
  // What nobody waits for is shown on the map.
  ComeToMap();
  ModeratedStore store(Store());
  PopupShop& shop = OpenShop();
  shop.BuyBundle(Lookups::Configuration()->GetBundleById("Money"));
  Wait(1);
  store.Answer(std::unexpected("Lost"));
  WaitForEnd(shop);
  ASSERT_EQ(OnTop(), "PopupError");
  PopupManager::Instance().GetCurrentPopup()->OnCloseButtonClicked();
  Wait(1);
  // The same transaction is answered twice. The first time grants the wildcard and shows it, and
  // the second time leaves the shop in front and the wallet at 1.
  for (const char* next : {"PopupGoodsReceived", "PopupShop"}) {
    store.Answer(StorePayment{.storeId = "wildcard", .transactionId = "1", .receipt = "{}"});
    Wait(2);
    EXPECT_EQ(Has(Wildcard), 1);
    ASSERT_EQ(OnTop(), next);
    if (OnTop() == "PopupGoodsReceived") {
      Wait(5);
      PopupManager::Instance().GetCurrentPopup()->OnCloseButtonClicked();
      Wait(5);
    }
  }
  EXPECT_EQ(store.Finished, 2) << "a store that asks again wants to hear it again";
}

// A store that hasn't heard that its last payment is finished takes no money and names that one again.
TEST_F(PurchaseTest, WhoeverIsAnsweredWithAnOldPaymentIsNotThanked) {
  Give(0, 0);
  ModeratedStore store(Store());
  // Both orders get the payment with transaction "1". The first is Bought, while the second ends
  // as Cancelled and adds nothing, because that transaction has already been granted. The store is
  // told both times that it is finished.
  for (const PurchaseEnd end : {PurchaseEnd::Bought, PurchaseEnd::Cancelled}) {
    const Answer<PurchaseOutcome> outcome;
    PurchaseOrder order{.bundle = Lookups::Configuration()->GetBundleById("Money")};
    order.context.productId = order.context.bundleId = "Money";
    DataFramework::Instance()->MainThreadDispatcher().StartRoutine(Buy(order, outcome));
    Wait(1);
    store.Answer(StorePayment{.storeId = "wildcard", .transactionId = "1", .receipt = "{}"});
    Wait(1);
    ASSERT_TRUE(outcome.HasCome());
    EXPECT_EQ(outcome.Get()->end, end);
    EXPECT_EQ(Has(Wildcard), 1);
  }
  EXPECT_EQ(store.Finished, 2);
}

TEST_F(PurchaseTest, WhatWasPaidComesAlsoWhenTheAnswerGetsLost) {
  Give(0, 0);
  // The store takes the money and doesn't tell the purchase. The goods can then come only from the
  // store's list of unfinished payments, which has to be empty at the end.
  Store().Next = Behaviour::PaidUnheard;
  PopupShop& shop = OpenShop();
  shop.BuyBundle(Lookups::Configuration()->GetBundleById("Money"));
  for (int i = 0; i < 1300 && shop.IsBuying(); ++i) World.Step(0.1);
  Wait(1);
  EXPECT_EQ(OnTop(), "PopupGoodsReceived");
  EXPECT_EQ(Has(Wildcard), 1);
  EXPECT_TRUE(Store().Unfinished().empty());
}

// Else the next start might find neither goods nor payment.
TEST_F(PurchaseTest, APaymentStaysWithTheStoreUntilItsGoodsAreSaved) {
  ComeToSyncedMap();
  Give(0, 0);
  const PopupShop& shop = OpenShop();
  Tap(shop.Object().GetBelow<PriceButton>()->Object());
  // The order matters here: a write still under way could put the file back after it is removed.
  // With a folder that isn't empty at its path, the following saves fail.
  SaveFile::WaitForWrites();
  const std::filesystem::path save = Files::PersistentFolder() / "data.json";
  std::filesystem::remove(save);
  std::filesystem::create_directories(save / "in its place");  // no save can be written from now on
  Complaints ofTheDisk;
  WaitForEnd(shop);
  EXPECT_TRUE(ofTheDisk.Take().contains("data.json"));
  // The goods are in the wallet, but the payment stays unfinished because no save holds them yet.
  EXPECT_EQ(Has(Wildcard), 1);
  ASSERT_EQ(Store().Unfinished().size(), 1u);
  std::filesystem::remove_all(save);
  // The same payment comes again when saving works. It adds no second wildcard, yet the store may
  // now be told that it is finished.
  Store().PaidElsewhere.Raise(Store().Unfinished().front());  // as after the next start
  EXPECT_EQ(Has(Wildcard), 1);
  EXPECT_TRUE(Store().Unfinished().empty());
}

// While the store asks, or the player fetches in the shop the gold that he lacks.
TEST_F(PurchaseTest, ANewConfigurationChangesNothingThatWasTappedBefore) {
  // Gold waits in the second shop for the 400 that are missing, and Money waits for the store's
  // answer. These are the two places where a purchase pauses long enough for the configuration to
  // change.
  for (const char* id : {"Gold", "Money"}) {
    SCOPED_TRACE(id);
    Give(100, 0);
    // Made anew in each round, so Answer is empty at first and tells below whether the store was
    // asked.
    ModeratedStore store(Store());
    PopupShop& shop = OpenShop();
    shop.BuyBundle(Lookups::Configuration()->GetBundleById(id));
    Wait(1);
    const auto config = Lookups::Configuration();
    config->bundles.push_back(
        std::make_shared<Bundle>(Bundle{.id = id, .productId = id, .goods = {{Undo, 1}}}));
    // Compares shared pointers by address, so just the bundle that the lookup returns is removed,
    // and not both that carry this id.
    std::erase(config->bundles, config->GetBundleById(id));
    config->products.push_back(
        std::make_shared<SolitaireProduct>("Gold", SolitaireProduct::Price{.goldMultiplier = 0.3}));
    std::erase(config->products, config->GetProductById("Gold"));
    config->PrepareData();
    // Enough for the price that was tapped. Gold must leave 1000 - 500 = 500 whatever the new
    // multiplier would ask, and Money must leave all 1000. Both give the wildcard and not the Undo
    // of the new bundle.
    Lookups::Wallet()[Gold].SetValue(1000);
    if (store.Answer) {
      store.Answer(StorePayment{.storeId = "wildcard", .transactionId = "1", .receipt = "{}"});
    } else {
      PopupManager::Instance().GetCurrentPopup()->OnCloseButtonClicked();
    }
    WaitForEnd(shop);
    EXPECT_EQ(std::pair(Has(Gold), Has(Wildcard)), std::pair(store.Answer ? 1000 : 500, 1));
    PopupManager::Instance().GetCurrentPopup()->OnCloseButtonClicked();
    Wait(6);
    shop.OnCloseButtonClicked();
    Wait(1);
  }
}

TEST_F(PurchaseTest, DiamondsThatTheServersTookLateAreWorthTheirGoods) {
  Give(0, 10);
  ComeToMap();
  WebInProcess::Reply late;
  WebAnswer answer;
  // Catches the server's answer after it has been worked out. The server has done its part, but
  // the game hears nothing until the test passes the answer on.
  Network::Current().Local().Disturb("BuyWithVC", [&](WebAnswer given, const auto& reply) {
    answer = std::move(given);
    late = reply;
  });
  PopupShop& shop = OpenShop();
  shop.BuyBundle(Lookups::Configuration()->GetBundleById("Diamonds"));
  // The purchase gives up waiting within these 200 steps of 0.1 and shows an error. The late
  // answer then finds no purchase that waits for it.
  for (int i = 0; i < 200 && shop.IsBuying(); ++i) World.Step(0.1);
  Wait(1);
  ASSERT_EQ(OnTop(), "PopupError");
  PopupManager::Instance().GetCurrentPopup()->OnCloseButtonClicked();
  Wait(1);
  // Calling an empty std::function would throw, so the test stops here if the request never
  // reached the server.
  ASSERT_TRUE(late);
  late(answer);
  Wait(2);
  EXPECT_EQ(Has(Wildcard), 1);
  EXPECT_EQ(OnTop(), "PopupGoodsReceived");
}

// Else the upload might give them back.
TEST_F(PurchaseTest, DiamondsAreTakenOnlyWhenNoUploadIsOnItsWay) {
  // The first sync has to go through before its answers are held back, or the game would not have
  // reached the state in which it buys and grants.
  ComeToSyncedMap();
  Give(0, 10);
  std::function<void()> answerLate;
  Network::Current().Local().Disturb(
      "SyncUser", [&](WebAnswer answer, const auto& reply) { answerLate = [=] { reply(answer); }; });
  Lookups::UserData().SyncWithServer();
  const PopupShop& shop = OpenShop();
  Tap(shop.Object().AllBelow<PriceButton>().at(2)->Object());
  Wait(1);
  // The purchase waits for the upload on its way, so the server hasn't been asked. It is asked
  // once, after the upload has its answer.
  EXPECT_EQ(ServerCalls, 0);
  ASSERT_TRUE(answerLate);
  answerLate();
  WaitForEnd(shop);
  EXPECT_EQ(ServerCalls, 1);
  EXPECT_EQ(Has(Wildcard), 1);
}

TEST_F(PurchaseTest, WhatDiamondsHaveBoughtIsSavedAtOnce) {
  Give(0, 10);
  std::function<void()> answerLate;
  Network::Current().Local().Disturb(
      "BuyWithVC", [&](WebAnswer answer, const auto& reply) { answerLate = [=] { reply(answer); }; });
  Tap(OpenShop().Object().AllBelow<PriceButton>().at(2)->Object());
  Wait(1);
  // Changing another good brings on the usual save and uses it up. The wildcard can then be in the
  // file after a single step only if the purchase saves on its own account.
  Lookups::Wallet()[Undo].SetValue(1);
  Wait(0.1);  // the usual save is done, and the next one has time
  ASSERT_TRUE(answerLate);
  answerLate();
  Step(1);
  PlayerData saved;
  // Reads the file anew, since the wallet in memory would show the wildcard even if nothing had
  // been written.
  EncryptedJsonFileStorage::Load(saved);
  EXPECT_EQ(saved.Consumables().CountOf(Wildcard), 1) << "the servers have taken the diamonds";
}

TEST_F(PurchaseTest, TheDiamondsThatTheServersListStandAtTheEnd) {
  struct Case {
    const char *Listed, *Error;
    int Diamonds, Wildcards;  // afterwards, of 60 and 0; one costs 10
  };
  // Each case starts with 60 diamonds. A listed 35 stands instead of 60 - 10 = 50, and a listed 0
  // is an amount, not a missing one. Wildcards that are listed get the bought one added, so 4
  // become 5. With an error nothing is bought, but the listed amounts are still taken over.
  const Case cases[] = {{R"({"Diamond":35})", "", 35, 1},
                        {R"({"Diamond":0})", "", 0, 1},
                        {R"({"Wildcard":4})", "", 50, 5},
                        {R"({"Diamond":3,"Wildcard":4})", "too poor", 3, 4}};
  for (const Case& one : cases) {
    SCOPED_TRACE(one.Listed);
    Give(0, 60);
    Network::Current().Local().Disturb("BuyWithVC", [&](WebAnswer answer, const auto& reply) {
      // Doubled braces are single ones in the text that fmt writes. The case's list goes in as it
      // stands, so it has to be valid Json.
      answer.Body = fmt::format(R"({{"result":{{"error":"{}","protectedGoods":{{"goods":{}}}}}}})", one.Error,
                                one.Listed);
      reply(answer);
    });
    const Answer<PurchaseOutcome> outcome;
    DataFramework::Instance()->MainThreadDispatcher().StartRoutine(
        Buy({.bundle = Lookups::Configuration()->GetBundleById("Diamonds")}, outcome));
    Wait(1);
    EXPECT_EQ(std::pair(Has(Diamond), Has(Wildcard)), std::pair(one.Diamonds, one.Wildcards));
  }
}

TEST_F(PurchaseTest, TheBundleThatTheServersNameIsGranted) {
  struct Case {
    const char* Named;
    int Wildcards, CardDraws;
    bool IsLogged;
  };
  // An id that isn't configured is granted as the server describes it, here 7 CardDraw, and
  // logged. A configured id gives the configured goods, so 5 wildcards named still give 1, and the
  // difference is logged. Equal goods, or no bundle at all, leave nothing to log.
  const Case cases[] = {
      {R"({"id":"drawnBox17","productId":"Diamonds","goods":{"CardDraw":7}})", 0, 7, true},
      {R"({"id":"Diamonds","goods":{"Wildcard":5}})", 1, 0, true},  // a known one as it is configured
      {R"({"id":"Diamonds","goods":{"Wildcard":1}})", 1, 0, false},
      {"{}", 1, 0, false}};
  for (const Case& one : cases) {
    SCOPED_TRACE(one.Named);
    Give(0, 10);
    // Give doesn't touch this one, and the 7 from the first case would otherwise be counted in the
    // next.
    Lookups::Wallet()[CardDraw].SetValue(0);
    Network::Current().Local().Disturb("BuyWithVC", [&](WebAnswer answer, const auto& reply) {
      answer.Body = fmt::format(R"({{"result":{{"error":"","bundle":{}}}}})", one.Named);
      reply(answer);
    });
    Complaints heard;
    PopupShop& shop = OpenShop();
    shop.BuyBundle(Lookups::Configuration()->GetBundleById("Diamonds"));
    WaitForEnd(shop);
    EXPECT_EQ(heard.Take().starts_with("[logCode:ServerBundleComparison]"), one.IsLogged);
    EXPECT_EQ(std::pair(Has(Wildcard), Has(CardDraw)), std::pair(one.Wildcards, one.CardDraws));
    ASSERT_EQ(OnTop(), "PopupGoodsReceived");
    PopupManager::Instance().GetCurrentPopup()->OnCloseButtonClicked();
    Wait(6);
    shop.OnCloseButtonClicked();
    Wait(1);
  }
}

TEST_F(PurchaseTest, WhatIsPaidElsewhereWaitsUntilHeHasChosenHisGame) {
  ComeToSyncedMap();
  std::function<void()> answerLate;
  Network::Current().Local().Disturb("SyncUser", [&](WebAnswer answer, const auto& reply) {
    // An unsuccessful sync that brings another game makes the player choose. The answer is held
    // back so that the payment can come while the choice isn't known yet.
    answer.Body = R"({"result":{"success":false,"userData":{"levelIndex":9}}})";
    answerLate = [=] { reply(answer); };
  });
  Lookups::UserData().SyncWithServer();
  Wait(1);
  Store().PaidElsewhere.Raise({.storeId = "wildcard", .transactionId = "1", .receipt = "{}"});
  ASSERT_TRUE(answerLate);
  answerLate();
  // Even after this time the question is in front and not the goods. Goods granted now would go to
  // a game that the player may be about to give up.
  Wait(12);  // longer than a sync holds up others
  auto& popups = PopupManager::Instance();
  ASSERT_EQ(OnTop(), "PopupSync");
  dynamic_cast<PopupSync&>(*popups.GetCurrentPopup()).OnCloudButtonClicked();
  Wait(2);
  dynamic_cast<PopupSyncConfirm&>(*popups.GetCurrentPopup()).OnYesButtonClicked();
  Wait(2);
  // The servers' game has taken over, and the wildcard is in that one.
  EXPECT_EQ(Lookups::Progress().LevelIndex(), 9);
  EXPECT_EQ(Has(Wildcard), 1);
  EXPECT_EQ(OnTop(), "PopupGoodsReceived") << "he hears what came";
}

TEST_F(PurchaseTest, TheQuestionWhichGameToKeepComesBehindAPurchaseAndKnowsItsGold) {
  // Makes the purchase change a number that the question shows, so an amount read too early can be
  // told from the right one.
  Lookups::Configuration()->GetBundleById("Money")->goods[Gold] = 8000;
  ComeToSyncedMap();
  Give(5000, 0);
  PopupShop& shop = OpenShop();
  // Keeps the purchase open while the sync is answered, which makes the two meet.
  Store().Next = Behaviour::IsSlow;
  shop.BuyBundle(Lookups::Configuration()->GetBundleById("Money"));
  Network::Current().Local().Disturb("SyncUser", [](WebAnswer answer, const auto& reply) {
    answer.Body = R"({"result":{"success":false,"userData":{"levelIndex":9}}})";
    reply(answer);
  });
  Lookups::UserData().SyncWithServer();
  Wait(2);
  EXPECT_EQ(OnTop(), "PopupShop") << "the spinner would cover it";
  WaitForEnd(shop);
  // Searches the open popups instead of taking the front one, since the purchase shows its own
  // result as well.
  const auto* question = PopupManager::Instance().GetPopup<PopupSync>();
  ASSERT_TRUE(question);
  const auto texts = question->Object().AllBelow<Label>();
  // The 13,000 are the 5000 given plus the 8000 of the bundle. Level 10 is the servers' levelIndex
  // 9, counted from one.
  for (const std::string& told :
       {Extension::AsGoldCoinString(13'000), Extension::AsAssetString(10, SpriteAsset::Level, true)})
    EXPECT_TRUE(std::ranges::any_of(texts, [&](const Label* text) { return text->Text().contains(told); }))
        << told;
}

TEST_F(PurchaseTest, WhoeverPaysLongAfterARefusalGetsWhatHeWasShown) {
  ComeToSyncedMap();
  Give(0, 0);
  // The store refuses, yet the game has to remember the purchase with its bonus, because the
  // payment may still come.
  Store().Next = Behaviour::Refuses;
  DataFramework::Instance()->IAPHandler().BuyProductID(
      {.flowId = "1", .productId = "Money", .bundleId = "Money", .bonusBundleIds = {"Free"}}, {},
      [](const Bundle*) { return true; });
  Wait(1);
  // The first "1" gives the bundle and the bonus that was shown, which makes 2. The second "1" is
  // already granted and gives nothing. "2" matches no remembered purchase, so it gives the bundle
  // alone, 1 more.
  for (const char* payment : {"1", "1", "2"})  // told twice; the last was never asked for here
    Store().PaidElsewhere.Raise({.storeId = "wildcard", .transactionId = payment, .receipt = "{}"});
  EXPECT_EQ(Has(Wildcard), 2 + 1);
}

// Also when that is paid while the game is gone.
TEST_F(PurchaseTest, ASaleForTwoPurchasesIsOverWithTheSecond) {
  ComeToSyncedMap();
  // The effect value 2 is the number of purchases the sale lasts for, and the bonus doubles the
  // one wildcard of Money.
  BeginQuest(R"({ "effect": "ShopSaleLimited", "effectValue": 2, "bonusBundles": { "Money": "Free" } })");
  Give(0, 0);
  PopupShop& shop = OpenShop();
  Tap(shop.Object().GetBelow<PriceButton>()->Object());
  WaitForEnd(shop);
  EXPECT_EQ(Has(Wildcard), 2);
  // One of two purchases is used, so the bonus is still offered.
  ASSERT_TRUE(ShopSales::BonusFor("Money"));
  Store().Next = Behaviour::PaidUnheard;
  DataFramework::Instance()->IAPHandler().BuyProductID(
      {.productId = "Money", .bundleId = "Money", .bonusBundleIds = {"Free"}}, {},
      [](const Bundle*) { return true; });
  // This payment comes in from the store and not through the shop, and has to count for the sale
  // all the same. It brings the wildcards from 2 to 4 and ends the quest.
  Store().PaidElsewhere.Raise(Store().Unfinished().front());
  EXPECT_EQ(Has(Wildcard), 4);
  EXPECT_FALSE(ShopSales::BonusFor("Money"));
  EXPECT_TRUE(MicroEventsManager::Instance().GetActive().empty());
}

TEST_F(PurchaseTest, AGoldenPassThatIsPaidWhenNoneRunsStaysWithTheStore) {
  const StoppedClock clock(1'781'524'800'000);  // 15 June 2026
  Lookups::Progress().SetOldLevelIndex(10);
  ComeToSyncedMap();
  Give(0, 0);
  const auto config = Lookups::Configuration();
  config->products.push_back(
      std::make_shared<SolitaireProduct>("Pass", SolitaireProduct::Price{.storeId = "pass", .tier = 5}));
  config->PrepareData();
  Store().ListProducts(*config);
  Store().Next = Behaviour::PaidUnheard;
  DataFramework::Instance()->IAPHandler().BuyProductID({.productId = "Pass", .bundleId = "BattlePassGold"},
                                                       {}, [](const Bundle*) { return true; });
  Complaints heard;
  // A copy, because the payment is raised once more later, when the store's own list may have
  // changed.
  const StorePayment payment = Store().Unfinished().front();
  Store().PaidElsewhere.Raise(payment);
  EXPECT_TRUE(heard.Take().contains("no pass ran"));
  EXPECT_EQ(Has(Wildcard), 0);
  // Finishing the payment now would lose it, since there is no pass to open. It stays listed until
  // one runs.
  EXPECT_EQ(Store().Unfinished().size(), 1u);
  BeginPass(*OfferPass((*Encryption::GetCheckedJsonData("gameConfiguration"))["events"]));
  Store().PaidElsewhere.Raise(payment);  // as after the next start
  // The same payment counts after the pass has begun: it opens the golden part, brings 2 wildcards
  // and leaves the store's list empty.
  EXPECT_TRUE(IsBattlePassPurchased());
  EXPECT_EQ(Has(Wildcard), 2);
  EXPECT_TRUE(Store().Unfinished().empty());
}

// He has bought it on a device with a newer game.
TEST_F(PurchaseTest, APackWhoseGoodsAreUnknownStaysWithTheStoreUntilTheyAreKnown) {
  ComeToSyncedMap();
  ChangeConfiguration([](std::string& text) {
    Json answer = *Json::Parse(text);
    Json& game = *answer.Find("result")->Find("gameConfiguration");
    // Gives the pack a good that this game has no name for, as a newer configuration could.
    for (Json& bundle : game.Find("bundles")->Items())
      if (bundle["id"] == "goldPack1") bundle.Set("goods", *Json::Parse(R"({ "Dragon": 3 })"));
    game.Set("offers", *Json::Parse(R"([ { "bundleIds": ["goldPack1"] } ])"));  // keeps it, and hides
    text = answer.Write();
  });
  const StorePayment payment{.storeId = "gold_1", .transactionId = "1", .receipt = "{}"};
  Complaints heard;
  // The same payment is told under two configurations. With the unknown good it isn't granted and
  // is logged, and after the next fetch, which has to bring the pack with known goods, it is.
  for (const bool isKnown : {false, true}) {
    Lookups::Config().ConfigLoader().TryToGetConfiguration();
    Wait(1);
    Store().PaidElsewhere.Raise(payment);
    EXPECT_EQ(Lookups::Settings().Purchases->IsGranted("1"), isKnown);
    EXPECT_EQ(heard.Take().contains("Nothing to grant"), !isKnown);
  }
}

// Revenue is counted only for payments that are none of these kinds.
TEST_F(PurchaseTest, ReportsSayWhyNothingWasBoughtAndWhatKindOfPaymentItWas) {
  std::string heard;
  // Turns a report into a short text: the error code, then a word for each kind, and "money" only
  // if there is a transaction and the report is for money. The trailing spaces are part of the
  // expected texts.
  const auto hear = [&](const AnalyticsIAPData& report, const auto&) {
    heard = report.ErrorCode().value_or("");
    if (report.IsTestPurchase() == true) heard += "test ";
    if (report.IsPromo() == true) heard += "promo ";
    if (report.IsPurchaseRestoration() == true) heard += "restored ";
    if (report.TransactionId() && report.IsForMoney()) heard += "money";
  };
  Lookups::Analytics().PurchaseCurrencySucceeded.Subscribe(nullptr, "ear", hear);
  Lookups::Analytics().PurchaseCurrencyFailed.Subscribe(nullptr, "ear", hear);
  const auto buy = [&](const char* product) {
    // Emptied before each purchase, so a report that doesn't come shows as an empty text and not
    // as the one before.
    heard.clear();
    DataFramework::Instance()->IAPHandler().BuyProductID({.productId = product, .bundleId = product}, {},
                                                         [](const Bundle*) { return true; });
    Wait(1);
    return heard;
  };
  EXPECT_EQ(buy("Money"), "money");
  Store().NextKind.isTest = true;
  EXPECT_EQ(buy("Money"), "test ");
  // Assigns the whole value, so isTest from the step before is false again.
  Store().NextKind = {.isPromo = true, .isRestored = true};
  EXPECT_EQ(buy("Money"), "promo restored ");
  Store().Next = Behaviour::Refuses;
  EXPECT_EQ(buy("Money"), "UserCancelled");
  // Gold has no store id, so the way through the store finds nothing to sell.
  EXPECT_EQ(buy("Gold"), "ProductUnavailable");
}

TEST_F(PurchaseTest, ReportsSayWhatHeWantedAndThatHeHasGotIt) {
  BeginQuest(R"({ "effect": "ShopSale", "bonusBundles": { "Money": "Free" } })");
  std::vector<std::vector<std::string>> heard;
  // Takes down the fields that describe the wish. The same function listens to the attempt and to
  // the success, so both can be compared as a whole.
  const auto hear = [&](const AnalyticsIAPData& report, const auto&) {
    heard.push_back({report.PurchaseFlowUUID().value_or(""), report.ProductId().value_or(""),
                     report.BundleId().value_or(""), report.BonusBundleIds().value_or(""),
                     report.StoreSpecificId().value_or(""), report.Placement().value_or(""),
                     report.ItemPrice().value_or(Decimal()).ToString() + report.Currency().value_or("")});
  };
  Lookups::Analytics().PurchaseCurrencyAttempting.Subscribe(nullptr, "ear", hear);
  Lookups::Analytics().PurchaseCurrencySucceeded.Subscribe(nullptr, "ear", hear);
  const PopupShop& shop = OpenShop();
  Tap(shop.Object().GetBelow<PriceButton>()->Object());
  WaitForEnd(shop);
  ASSERT_EQ(heard.size(), 2u);
  // Both reports carry the same flow id, by which the two can be matched.
  EXPECT_EQ(heard[0], heard[1]);
  EXPECT_NE(heard[0][0], "");
  // The flow id can't be foretold. It is only checked for not being empty, and removed before the
  // comparison with fixed values.
  heard[0].erase(heard[0].begin());
  EXPECT_EQ(heard[0],
            (std::vector<std::string>{"Money", "Money", "Free", "wildcard", "InGameShop", "4.99EUR"}));
}

// A link to itself answers as a folder without rights does, also to an administrator.
TEST(PurchaseAndEnd, AStoreWhosePaymentsCannotBeAskedForStartsAllTheSame) {
  const std::filesystem::path folder = GameServices::NewFolder(), file = folder / "payments.json";
  std::filesystem::create_directories(folder);
  std::filesystem::create_symlink(file, file);
  // Neither the constructor nor the question may throw when the file can't be opened. The list
  // then counts as empty.
  EXPECT_TRUE(StoreInProcess(file).Unfinished().empty());
}

// The store takes the money, and the program ends before it hears of it.
TEST(PurchaseAndEnd, WhoeverPaidGetsTheGoodsOnceAndInTheGameThatHeKeeps) {
  struct Case {
    bool LosesSave;
    const char* Fails;  // until he is on the map
  };
  const Case cases[] = {
      {false, ""}, {true, ""}, {true, "SyncUser"}, {true, "GetConfiguration"}, {false, "GetConfiguration"}};
  for (const Case& one : cases) {
    SCOPED_TRACE(fmt::format("save lost: {}, failing: {}", one.LosesSave, one.Fails));
    const std::filesystem::path folder = GameServices::NewFolder();
    // The return type is needed, since a plain lambda would return a copy of the store. It looks
    // the store up on each call, because every run has its own.
    const auto store = [] -> auto& { return *DataFramework::Instance()->IAPHandler().LocalStore(); };
    const auto gold = [] { return Lookups::Wallet().CountOf(Gold); };
    {
      GameServices game(folder);
      game.Start();
      game.Wait(1);
      Lookups::Progress().SetOldLevelIndex(5);
      Lookups::Wallet()[Gold].SetValue(700);
      // Uploads level 5 and 700 gold before the purchase. When the save is lost, this is where
      // they come back from.
      Lookups::UserData().SyncWithServer();
      store().ListProducts(*Lookups::Configuration());
      store().Next = Behaviour::PaidUnheard;
      // The 9000 are what the player was shown, while the configured pack gives 8000. With the
      // save there will be 700 + 9000 = 9700 gold, and without it 700 + 8000 = 8700.
      PurchaseContext purchase{
          .flowId = "1", .productId = "gold2", .bundleId = "goldPack2", .goldValue = 9000};
      DataFramework::Instance()->IAPHandler().BuyProductID(purchase, {}, [](const Bundle*) { return true; });
      game.Wait(1);
      EXPECT_EQ(gold(), 700);
    }
    // The files have to be complete before the next run reads them, and no late write may bring
    // back those that are removed.
    SaveFile::WaitForWrites();
    if (one.LosesSave) {
      // The previous copy goes too, or the game could restore itself from it.
      for (const char* name : {"data.json", "data.json.previous"}) std::filesystem::remove(folder / name);
    }
    // The first start grants the payment, and the second checks that it isn't granted again.
    for (int start = 0; start < 2; ++start) {
      Complaints ofServers;
      GameServices game(folder);
      DataFramework::Instance();
      LocalBackend& servers = Network::Current().Local();
      // Arranged before Start, so that the first requests already meet it. An empty name matches
      // no request, which is the case without a failure.
      servers.Disturb(one.Fails, [](WebAnswer, const auto& reply) { reply({.Status = 503}); }, 1000);
      game.Start();
      Lookups::UserData().SyncWithServer();  // as the title does
      game.Wait(2);
      EXPECT_EQ(store().Unfinished().size(), start == 0 ? 1 : 0) << "not before the map";
      DataFramework::Instance()->ScreenObserver().SetCurrentSceneName("Menu");
      game.Wait(2);
      // On the map the payment is granted at once if nothing fails. With a failing server it
      // waits, because the game doesn't yet know which state or configuration it goes by.
      EXPECT_EQ(store().Unfinished().size(), start == 0 && *one.Fails ? 1 : 0);
      servers.Disturb(one.Fails, {}, 0);
      // Gives the game 400 steps of 0.1 to ask the recovered servers again.
      for (int i = 0; i < 400; ++i) game.World.Step(0.1);
      EXPECT_EQ(Lookups::Progress().LevelIndex(), 5);
      // Only the save knew what he was shown.
      EXPECT_EQ(gold(), 700 + (one.LosesSave ? 8000 : 9000)) << "in start " << start;
      EXPECT_TRUE(store().Unfinished().empty());
      EXPECT_TRUE(Lookups::Settings().IsPayer.Value());
      // Complaints are accepted only in the cases that make a server fail.
      EXPECT_TRUE(ofServers.Take().empty() || *one.Fails);
    }
  }
}

// The servers refuse uploads for a while, and meanwhile somebody else signs in.
TEST(PurchaseAndEnd, WhatThePlayerBeforeHasPaidForStaysWithTheStore) {
  AppleDevice sheet;
  ListingStore store;
  MenuScene map;
  map.Open(8);
  const std::string gold = Lookups::Configuration()->GetProductById("gold2")->price.storeId;
  store.Payments = {{.storeId = gold, .transactionId = "Ann's", .receipt = R"({"json":"{}"})"}};
  store.IsThere = true;
  // Told before the player is on the map, so it can't be granted yet and has to be kept in mind.
  store.PaidElsewhere.Raise(store.Payments.front());
  const auto isGranted = [](const std::string& payment) {
    return Lookups::Settings().Purchases->IsGranted(payment);
  };
  Complaints ofServers;
  LocalBackend& servers = Network::Current().Local();
  servers.Disturb("SyncUser", [](WebAnswer, const auto& reply) { reply({.Status = 503}); }, 1000);
  std::function<void()> signIn, answerLate;
  // The answers to the sign-in and to the configuration are held back separately. This opens two
  // gaps in which the game could grant to the wrong player.
  servers.Disturb("ThirdPartyLogin",
                  [&](WebAnswer answer, const auto& reply) { signIn = [=] { reply(answer); }; });
  servers.Disturb("GetConfiguration", [&](WebAnswer answer, const auto& reply) {
    Json result;
    result.Set("gameConfiguration", *Encryption::GetCheckedJsonData("gameConfiguration"))
        .Set("myLinkedCognitoId", "Eve");
    answer.Body = LocalBackend::Answer(result).Write();
    answerLate = [=] { reply(answer); };
  });
  DataFramework::Instance()->ScreenObserver().SetCurrentSceneName("Menu");
  Lookups::UserData().CheckAutoLogins();
  map.Wait(1);
  DataFramework::Instance()->AppleSignInHelper().SignIn({}, {}, AppleLoginOptions::None);
  map.Wait(1);
  servers.Disturb("SyncUser", {}, 0);
  map.World.ReportFocus(true);  // the sheet is gone
  map.Wait(0.5);
  EXPECT_FALSE(isGranted("Ann's")) << "the servers haven't answered the sign-in";
  signIn();
  map.Wait(1);
  ofServers.Take();
  ASSERT_TRUE(answerLate);
  EXPECT_FALSE(isGranted("Ann's")) << "the game doesn't know yet who plays";
  // From here the store lists another payment for the same product. What was told as "Ann's" is
  // still remembered from before, and only the one listed now may go to Eve.
  store.Payments.front().transactionId = "Eve's";
  answerLate();
  map.Wait(0.1);
  EXPECT_FALSE(isGranted("Ann's"));
  EXPECT_TRUE(isGranted("Eve's"));
}

// It is told on the title, also by a store that lists only what was open at its start.
TEST(PurchaseAndEnd, WhatIsPaidBeforeTheMapComesThereOnce) {
  for (const bool isListed : {false, true}) {
    SCOPED_TRACE(isListed);
    struct : ListingStore {
      // Doesn't clear the list as its base does. The payment remains listed after it is finished,
      // so granting or finishing it twice would show in the count.
      void Finish(const std::string&) override { ++Finished; }
      int Finished = 0;
    } store;
    store.IsThere = true;
    MenuScene map;
    map.Open(8);
    const std::string gold = Lookups::Configuration()->GetProductById("gold2")->price.storeId;
    const StorePayment payment{.storeId = gold, .transactionId = "1", .receipt = "{}"};
    if (isListed) store.Payments = {payment};
    // Comes before the sync and the map. If the store also lists it, the game meets the same
    // payment on two ways and still has to finish it once.
    store.PaidElsewhere.Raise(payment);
    Lookups::UserData().SyncWithServer();
    map.Wait(1);
    EXPECT_FALSE(Lookups::Settings().Purchases->IsGranted("1"));
    DataFramework::Instance()->ScreenObserver().SetCurrentSceneName("Menu");
    map.Wait(0.1);
    EXPECT_TRUE(Lookups::Settings().Purchases->IsGranted("1"));
    EXPECT_EQ(store.Finished, 1);
  }
}

// A new version begins with the configuration that it ships with, by which no pass runs.
TEST(PurchaseAndEnd, AGoldenPassWaitsForTheServersConfiguration) {
  const StoppedClock clock(1'781'524'800'000);  // 15 June 2026
  const std::filesystem::path folder = GameServices::NewFolder();
  const auto wildcards = [] { return Lookups::Wallet().CountOf(Wildcard); };
  int before = 0;
  {
    GameServices game(folder);
    game.Start();
    Lookups::Progress().SetOldLevelIndex(10);
    Lookups::Config().ConfigLoader().TryToGetConfiguration();
    game.Wait(1);
    const auto config = Lookups::Configuration();
    BeginPass(*OfferPass(config->events));
    // Leaves a single product, so the store id "pass" can mean nothing else.
    config->products = {std::make_shared<SolitaireProduct>(
        "battlePass", SolitaireProduct::Price{.storeId = "pass", .tier = 5})};
    config->PrepareData();
    IAPHandler& handler = DataFramework::Instance()->IAPHandler();
    handler.LocalStore()->ListProducts(*config);
    handler.LocalStore()->Next = Behaviour::PaidUnheard;
    handler.BuyProductID({.flowId = "1", .productId = "battlePass", .bundleId = "BattlePassGold"}, {},
                         [](const Bundle*) { return true; });
    // Taken after the purchase that went unheard and before the program ends, so the later
    // comparison shows exactly what the pass has added.
    before = wildcards();
    // Makes the next start look like the first of a new version. Saved here, because that start
    // reads it from what has been stored.
    Service<IPreferenceStore>::Get()->SetString("gameVersion", "0.1");
    Service<IPreferenceStore>::Get()->Save();
  }
  SaveFile::WaitForWrites();
  Complaints ofServers;
  GameServices game(folder);
  DataFramework::Instance();
  LocalBackend& servers = Network::Current().Local();
  servers.Disturb("GetConfiguration", [](WebAnswer, const auto& reply) { reply({.Status = 503}); }, 1000);
  game.Start();
  DataFramework::Instance()->ScreenObserver().SetCurrentSceneName("Menu");
  game.Wait(2);
  // Checks that the shipped configuration is really in use. If a pass ran already, the payment
  // would be granted without the wait that this test is about.
  ASSERT_FALSE(IsBattlePassActive());
  EXPECT_EQ(wildcards(), before);
  servers.Disturb("GetConfiguration", {}, 0);
  game.Wait(10);
  // The servers' configuration brings the pass back, and the payment that waited opens it and adds
  // its 2 wildcards.
  EXPECT_TRUE(IsBattlePassPurchased());
  EXPECT_EQ(wildcards(), before + 2);
  ofServers.Take();
}

}  // namespace
