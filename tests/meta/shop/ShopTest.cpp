/*
 * Runs the shop and the gem shop in a menu scene and checks what their rows show, what a purchase
 * takes and gives, and which popup follows. The fixture can put a ware of its own on top of both
 * shops, with a local backend that confirms its purchase, and can enter the shop as the map or a
 * level does. A test usually opens the menu, sets up configuration and wallet, shows a popup,
 * taps, lets time pass with Wait, and then reads labels, wallet and the current popup.
 * Configuration changed while a shop is open needs a Rebuild to reach its rows.
 */
#include <gtest/gtest.h>

#include "backend/local/LocalBackend.h"
#include "backend/Network.h"
#include "core/extension/Extensions.h"
#include "core/extension/StringExtensions.h"
#include "framework/config/GameConfiguration.h"
#include "meta/ads/AdHandler.h"
#include "meta/battlepass/PopupBattlePassPage.h"
#include "meta/collectables/Album.h"
#include "meta/collectables/AlbumSwitch.h"
#include "meta/rewards/bundles/BundleContents.h"
#include "meta/rewards/bundles/PopupStickerPackInfo.h"
#include "meta/rewards/PopupChestReceivedGoods.h"
#include "meta/rewards/PopupGold.h"
#include "meta/rewards/RewardItem.h"
#include "meta/shop/DiamondsItem.h"
#include "meta/shop/PopupGemShop.h"
#include "meta/shop/PopupGemShopItemsInfo.h"
#include "meta/shop/PopupShop.h"
#include "meta/shop/purchase/IAPHandler.h"
#include "meta/shop/purchase/Price.h"
#include "meta/shop/purchase/StoreInProcess.h"
#include "meta/shop/ShopItem.h"
#include "meta/triggers/TriggerManager.h"
#include "player/Bundles.h"
#include "presentation/popups/MessagePopups.h"
#include "presentation/popups/PopupManager.h"
#include "tests/kit/MenuScene.h"
#include "tests/kit/RunningPass.h"
#include "tests/kit/RunningQuest.h"
#include "tests/kit/Says.h"
#include "tests/kit/StoppedClock.h"
#include "tests/kit/TestAds.h"
#include "ui/topbar/GoldBar.h"

using namespace Quorvel;

namespace {

struct ShopTest : testing::Test, MenuScene {
  // The wait lets the popup finish opening before a test taps in it.
  // WhoHasOpenedItHimselfIsHeardThoughHeTapsTooSoonAndAgain goes without this helper because it
  // needs the time before that.
  template <class T>
  T* Show(std::shared_ptr<ShopPopupData> data = std::make_shared<ShopPopupData>()) {
    T* popup = PopupManager::Instance().ShowPopup<T>(data);
    Wait(1);
    return popup;
  }
  void OpenWithPass() {
    // The events are copied before Open and the pass is taken from the copy, so it does not matter
    // what Open does to the events of the configuration.
    const Json events = Lookups::Configuration()->events;
    Open(20);
    const auto pass = OfferPass(events);
    ASSERT_TRUE(pass);
    BeginPass(*pass);
  }
  // For ten diamonds, as the first row of both shops.
  static void Sell(Bundle bundle) {
    const auto config = Lookups::Configuration();
    // "ware" replaces whatever id the caller gave. It is the id of bundle and product and also the
    // sku in the backend's answer below, so these must change together.
    bundle.id = bundle.productId = "ware";
    config->products.push_back(
        std::make_shared<SolitaireProduct>("ware", SolitaireProduct::Price{.diamonds = 10}));
    config->bundles.push_back(std::make_shared<Bundle>(std::move(bundle)));
    auto& ui = config->userInterface;
    // The ware goes to the front because the tests take their row or button with GetBelow, which
    // they expect to find this one. The gem shop entry also carries the title that the gift box
    // test looks for.
    ui.shop.products.insert(ui.shop.products.begin(), {.bundleId = "ware"});
    ui.gemShop.products.insert(ui.gemShop.products.begin(), {{.bundleId = "ware"}, "pu_gemShop_box1"});
    // Comes after product, bundle and both rows are in, so that what is prepared covers them.
    // Bundles that a ware refers to are therefore added before Sell is called.
    config->PrepareData();
    // The answer ignores the request and names "ware" whatever was bought, so a test that calls
    // Sell should buy nothing else this way.
    Network::Current().Local().Offer("BuyWithVC", [](const Json&, const LocalPlayer&) {
      return LocalBackend::Answer(*Json::Parse(R"({ "error": "", "sku": "ware" })"));
    });
    // Enough for three wares at 10 each; one purchase leaves 20.
    Lookups::Wallet()[GoodTypes::Diamond].SetValue(30);
  }
  // As from the map or a level.
  PopupShop& Enter(ShopOptions options) {
    // Goes through the trigger manager, unlike Show, because the shop then has somebody to return
    // to: the callback sets IsBack, which a test can read once the shop has closed.
    DataFramework::Instance()->TriggerManager().ShowShopPopup(
        PopupShopReason::Undo, [this] { IsBack = true; }, options);
    Wait(1);
    return *PopupManager::Instance().GetPopup<PopupShop>();
  }
  bool IsBack = false;
  // Beside its rows.
  static SceneObject& Find(const PopupShop& shop, const std::string& path) {
    // The path starts at the content of the scroll area, so "gemShopItem" means
    // scrollArea/content/gemShopItem. Hidden objects have to be found too, since tests ask them
    // for IsActive.
    return *shop.Object().GetBelow<RowList>()->Object().Find("scrollArea/content/" + path);
  }
  static int Gold() { return Lookups::Wallet().CountOf(GoodTypes::Gold); }
};

TEST_F(ShopTest, WithoutMoneyTheShopStillSells) {
  Open(8);
  Lookups::Wallet()[GoodTypes::Diamond].SetValue(100);
  auto data = std::make_shared<ShopPopupData>();
  data->allowAdGoldProduct = true;
  const PopupShop* shop = Show<PopupShop>(data);
  Picture("shop");
  Tap(Find(*shop, "gemShopItem/gemShopButton"));
  Wait(1);
  EXPECT_TRUE(PopupManager::Instance().IsPopupOpen<PopupGemShop>());
  Picture("gemshop");
}

TEST_F(ShopTest, TheWayToTheGiftBoxesStaysWhenTheDiamondsAreSpent) {
  Open(8);
  // The order matters. With 0 diamonds and none owned before, the row is hidden; 1 diamond brings
  // it; back at 0 it must stay, which the last case can show only after the middle one.
  for (const auto& [diamonds, isThere] : {std::pair(0, false), {1, true}, {0, true}}) {
    Lookups::Wallet()[GoodTypes::Diamond].SetValue(diamonds);
    PopupShop* shop = Show<PopupShop>();
    EXPECT_EQ(Find(*shop, "gemShopItem").IsActive(), isThere);
    // With the purse empty again, the button leads to a popup that explains the diamonds.
    if (isThere && diamonds == 0) {
      Tap(Find(*shop, "gemShopItem/gemShopButton"));
      Wait(1);
      EXPECT_TRUE(
          Says(*PopupManager::Instance().GetCurrentPopup(),
               Extension::FormatWith(Translate("pu_gemShop_info"), AsSpriteTag(SpriteAsset::Diamond))));
    }
    shop->OnCloseButtonClicked();
    Wait(1);
  }
}

TEST_F(ShopTest, GiftBoxesSayWhatIsInThemAndWhatTheOthersInTheClubGet) {
  Open(8);
  // What the other club members get is a bundle of its own, tied to the ware through clubBundleId.
  Lookups::Configuration()->bundles.push_back(std::make_shared<Bundle>(
      Bundle{.id = "forAll", .goods = {{GoodTypes::Gold, 100}, {GoodTypes::Undo, 2}}}));
  Sell({.clubBundleId = "forAll", .goods = {{GoodTypes::Gold, 1500}, {GoodTypes::Undo, 7}}});
  const SceneObject& row = Show<PopupGemShop>()->Object().GetBelow<BaseShopItem>()->Object();
  EXPECT_TRUE(Says(row, Translate("pu_gemShop_box1")));
  Tap(*row.Find("infoButton"));
  Wait(1);
  PopupBase* info = PopupManager::Instance().GetCurrentPopup();
  EXPECT_TRUE(Says(*info, Translate("pu_gemShop_box1")));
  // The buyer's own goods are told as they are, 1500 gold and 7 undos, but the club's share is
  // told as a total: 100 gold and 2 undos, each times MembersMultiplier.
  constexpr int members = PopupGemShopClubItemsInfo::MembersMultiplier;
  for (const std::string& told : {Extension::AsGoldCoinString(1500), std::string("7"),
                                  Extension::AsGoldCoinString(100 * members), fmt::format("{}", 2 * members)})
    EXPECT_TRUE(Says(*info, told));
}

TEST_F(ShopTest, BoxesForAClubAreSoldOnlyToItsMembers) {
  Open(8);
  // The ware names itself as the club's bundle, which works because Sell gives it that id. The
  // player has joined no club here, so the tap must bring a message and leave the 30 diamonds
  // untouched.
  Sell({.clubBundleId = "ware", .goods = {{GoodTypes::Undo, 7}}});
  Tap(Show<PopupGemShop>()->Object().GetBelow<PriceButton>()->Object());
  Wait(1);
  EXPECT_TRUE(Says(*PopupManager::Instance().GetCurrentPopup(), Translate("pu_gemShop_clubMessage")));
  EXPECT_EQ(Lookups::Wallet().CountOf(GoodTypes::Diamond), 30);
}

TEST_F(ShopTest, AGiftBoxSaysWhichStickersAreInIt) {
  Open(20);
  AlbumSwitch::AdoptConfigured();
  AlbumSwitch::Begin();
  Sell({.goods = {{GoodTypes::Undo, 7}}, .cardPacks = {{CollectablesModel::CardPack::Kind::Rare, 3}}});
  Tap(*Show<PopupGemShop>()->Object().GetBelow<BaseShopItem>()->Object().Find("infoButton"));
  Wait(1);
  const SceneObject& box = PopupManager::Instance().GetCurrentPopup()->Object();
  EXPECT_TRUE(Says(box, "3")) << "packs";
  Tap(box.GetBelow<BundleContents>()->Object());
  Wait(1);
  const PopupBase& packs = *PopupManager::Instance().GetCurrentPopup();
  EXPECT_TRUE(Says(packs, TranslatePlural(StickerPreview::LongPackAmountLocTag, 3)));
  // The expected sentence is built from the configured album, with the number of cards and the
  // stars of its Rare pack, so the test follows the configuration when these change.
  const auto pack =
      std::ranges::find(Album::Configured()->overallRewardPacks, CollectablesModel::CardPack::Kind::Rare,
                        &CollectablesModel::CardPack::type);
  const std::string stickers =
      Extension::FormatWith(Translate(StickerPreview::PackExplanationLocTag), pack->cardsCount,
                            GetGoldenStarSprite(StarsOf(pack->type)));
  // Compares only the beginning, as the label may go on after this sentence.
  EXPECT_TRUE(std::ranges::any_of(packs.Object().AllBelow<Label>(), [&](const Label* label) {
    return label->Text().starts_with(stickers);
  })) << stickers;
}

TEST_F(ShopTest, FreeGoldComesForAnAdAndRestsThen) {
  // Stopped before the menu opens, so that the day of rest passes only when the test moves the
  // clock.
  StoppedClock clock(Clock::UtcNow());
  Open(8);
  ReadyAds ads;
  const SceneObject& row = Find(Enter({.allowAdProduct = true}), "adGoldItem");
  // Both are read before the ad, so the gain can be compared with what the row promised.
  const int gold = Gold(), promised = AmountOf(AdHandler::FreeGold(), GoodTypes::Gold);
  EXPECT_TRUE(Says(row, Extension::AsGoldString(promised)));
  Tap(*row.Find("adGoldButton"));
  Wait(0.1);
  // Reports the ad as watched to its end; the gold is expected only after this.
  ads.Rewarded().End(true);
  Wait(1);
  EXPECT_EQ(Gold(), gold + promised);
  EXPECT_FALSE(row.IsActive());
  for (const bool hasRested : {false, true}) {
    // Closes whatever is still open, so that Enter shows a new shop and the row is judged afresh.
    // The first round keeps the time and expects no row; the second is a day later and expects it
    // back.
    while (PopupBase* popup = PopupManager::Instance().GetCurrentPopup())
      PopupManager::Instance().Hide(popup);
    if (hasRested) clock.Now += StoppedClock::Day;
    Wait(1);
    EXPECT_EQ(Find(Enter({.allowAdProduct = true}), "adGoldItem").IsActive(), hasRested);
  }
}

TEST_F(ShopTest, WhoHasOpenedItHimselfIsHeardThoughHeTapsTooSoonAndAgain) {
  Open(8);
  Lookups::Wallet()[GoodTypes::Diamond].SetValue(100);
  // Shown without a wait, so the first taps fall into the time when the popup is still opening.
  const PopupGemShop* shop =
      PopupManager::Instance().ShowPopup<PopupGemShop>(std::make_shared<ShopPopupData>());
  const auto hasPaid = [] { return Lookups::Wallet().CountOf(GoodTypes::Diamond) < 100; };
  // Taps up to five times, 0.4 seconds apart, so one must count within about two seconds. The loop
  // ends as soon as diamonds are gone, which keeps it from buying twice.
  for (int tap = 0; tap < 5 && !hasPaid(); ++tap) {
    Wait(0.4);
    TapAnyway(shop->Object().GetBelow<PriceButton>()->Object());
  }
  EXPECT_TRUE(hasPaid());
}

TEST_F(ShopTest, AGiftBoxOpensAndShowsWhatItHeld) {
  Open(8);
  Sell({.goods = {{GoodTypes::Wildcard, 2}, {GoodTypes::Undo, 7}}});
  Tap(Show<PopupGemShop>()->Object().GetBelow<PriceButton>()->Object());
  // Longer than the usual second, since both the purchase and the opening of the box have to pass
  // before the goods are shown.
  Wait(4);
  const auto* box = PopupManager::Instance().GetPopup<PopupChestReceivedGoods>();
  ASSERT_TRUE(box);
  for (const char* amount : {"2", "7"}) EXPECT_TRUE(Says(*box, amount));
}

// The golden pass costs diamonds, and so does a pack of gold with stickers.
TEST_F(ShopTest, SellsTheGoldenPassAndLeadsToIt) {
  OpenWithPass();
  BattlePassSetting& state = *Lookups::Progress().BattlePass;
  Lookups::Wallet()[GoodTypes::Diamond].SetValue(100);

  PopupShop* shop = Show<PopupShop>();
  Picture("shop-pass");
  auto* row = shop->Object().AllBelow<CustomShopItem>().at(0);
  ASSERT_TRUE(row->Object().IsActive());
  EXPECT_NE(row->Object().GetBelow<Countdown>()->Object().Get<Label>()->Text(), "") << "for how long";
  const std::int64_t started = state.StartedTimestamp.Value();
  // The pass ends while its row is still on screen. The click must then hide the row instead of
  // selling; the final count of diamonds would also reveal a charge made here.
  state.StartedTimestamp.SetValue(1);  // long ago
  row->OnBuyButtonClicked();
  EXPECT_FALSE(row->Object().IsActive()) << "nobody pays for a pass that has just ended";
  state.StartedTimestamp.SetValue(started);
  // With the start restored, the rebuild brings back the row that the click has hidden.
  shop->Rebuild();
  // Two clicks in a row must be charged once: 100 diamonds less 40 leave 60, whereas a second
  // charge would leave 20.
  for (int tap = 0; tap < 2; ++tap) row->OnBuyButtonClicked();
  Wait(3);
  EXPECT_TRUE(state.IsGolden.Value());
  EXPECT_EQ(Lookups::Wallet().CountOf(GoodTypes::Diamond), 60);
  EXPECT_FALSE(row->Object().IsActive());
  PopupBase* thanks = PopupManager::Instance().GetCurrentPopup();
  ASSERT_TRUE(thanks && thanks != shop);
  // Closing the thanks is what leads on to the page of the pass, and the shop has to be gone by
  // then.
  thanks->OnCloseButtonClicked();
  Wait(6);
  EXPECT_TRUE(dynamic_cast<PopupBattlePassPage*>(PopupManager::Instance().GetCurrentPopup()));
  EXPECT_FALSE(shop->IsOpen());
}

TEST_F(ShopTest, WhatComesWithTheGoldenPassLeavesItsWordsFree) {
  OpenWithPass();
  const auto bundle = Lookups::Configuration()->GetBundleById("BattlePassGold");
  ASSERT_TRUE(bundle);
  PopupShop* shop = Show<PopupShop>();
  const SceneObject& row = shop->Object().AllBelow<CustomShopItem>().at(0)->Object();
  using enum GoodTypes;
  // The goods pile up from round to round, so the row is checked with more and more tiles. The
  // bundle is the configuration's own object, so a rebuild is enough to show the change.
  for (const GoodTypes good : {Gold, Wildcard, Undo, CardDraw, Diamond, FreePlay}) {
    bundle->goods[good] = 10;
    shop->Rebuild();
    Wait(0.1);
    const auto tiles = row.AllBelow<RewardItem>();
    // One tile for each kind of good, whatever its amount. Setting a kind that the bundle already
    // has changes its amount and adds no tile.
    EXPECT_EQ(tiles.size(), bundle->goods.size());
    EXPECT_TRUE(Says(row, good == Gold ? "10" : "x10"));
    for (const char* other : {"promise", "timeLeft", "buyButton"}) {
      // The tiles may move or shrink as they grow in number, but none may cover the promise, the
      // time left or the button.
      for (const RewardItem* tile : tiles)
        EXPECT_FALSE(UiRect::Of(tile->Object())->Overlaps(*UiRect::Of(*row.Find(other))))
            << other << " with " << tiles.size();
    }
  }
}

TEST_F(ShopTest, ExplainsTheStickerPacksThatItSells) {
  Open(20);
  AlbumSwitch::AdoptConfigured();
  AlbumSwitch::Begin();
  const auto config = Lookups::Configuration();
  // Sets the packs in each entry of the core configuration, so it does not matter which one
  // applies to this player.
  for (auto& entry : config->core.config)
    entry.freeGold.cardPacks = {{CollectablesModel::CardPack::Kind::Normal, 2}};
  auto data = std::make_shared<ShopPopupData>();
  data->allowAdGoldProduct = true;
  PopupShop* shop = Show<PopupShop>(data);
  Picture("shop-packs");
  EXPECT_TRUE(Says(*shop, Extension::FormatWith(Translate("genericOffers_PackAmount"), 2)));
  for (ShopItem* row : shop->Object().AllBelow<ShopItem>()) row->ShowPackInfo();  // one has some
  Wait(1);
  auto* info = dynamic_cast<PopupStickerPackInfo*>(PopupManager::Instance().GetCurrentPopup());
  ASSERT_TRUE(info);
  info->OnCloseButtonClicked();
  Wait(1);
  // Opens the same popup object again: info still points to the one closed above and must now hold
  // two previews, one for Rare and one for Legendary. The check after the tap below relies on this
  // reuse as well.
  ShowStickerPackInfo({.cardPacks = {{CollectablesModel::CardPack::Kind::Rare, 3},
                                     {CollectablesModel::CardPack::Kind::Legendary, 1}}});
  Wait(1);
  Picture("pack-info");
  EXPECT_EQ(info->Object().AllBelow<StickerPreview>().size(), 2U);
  info->OnCloseButtonClicked();
  Wait(1);
  Tap(*shop->Object().GetBelow<RowList>()->Object().Find("scrollArea/content/adGoldItem/adPacks"));
  Wait(1);
  EXPECT_TRUE(info->IsOpen()) << "those of the free gold, too";
}

TEST_F(ShopTest, NobodyPaysForPacksOfAnAlbumThatHasJustEnded) {
  Open(20);
  AlbumSwitch::AdoptConfigured();
  AlbumSwitch::Begin();
  Lookups::Wallet()[GoodTypes::Diamond].SetValue(100);
  for (ShopItem* row : Show<PopupShop>()->Object().AllBelow<ShopItem>()) {
    if (row->Entry().bundle->cardPacks.empty()) continue;
    // Moves the time to the very end of the album after the shop has been built, so the row still
    // offers packs that can no longer be had. The clock stays stopped for both clicks.
    const StoppedClock clock(Lookups::Progress().Collectables->EndTimestamp.Value());
    auto& button = *row->Object().GetBelow<PriceButton>();
    // The first click may only refresh the row. The second buys what the row offers by then, and
    // diamonds go down.
    button.Click();
    Wait(1);
    EXPECT_EQ(Lookups::Wallet().CountOf(GoodTypes::Diamond), 100) << "the row changes first";
    button.Click();
    Wait(1);
    EXPECT_LT(Lookups::Wallet().CountOf(GoodTypes::Diamond), 100);
    // One row with packs is enough; the failure below is reached only if there is none.
    return;
  }
  FAIL() << "no row has packs";
}

TEST_F(ShopTest, TheGemShopListsOnlyWhatCostsDiamonds) {
  Open(8);
  auto& products = Lookups::Configuration()->userInterface.gemShop.products;
  // Counted before the three others are added, so the popup must show as many rows as before.
  const std::size_t boxes = products.size();
  for (const char* other : {"ladder1", "ladder2", "goldPack1"}) {  // free, for gold, for money
    products.push_back(products.front());
    products.back().bundleId = other;
  }
  // Lets the local store know the products, so that goldPack1 is not left out merely because the
  // store has not listed it.
  DataFramework::Instance()->IAPHandler().LocalStore()->ListProducts(*Lookups::Configuration());
  EXPECT_EQ(Show<PopupGemShop>()->Object().AllBelow<BaseShopItem>().size(), boxes);
}

TEST_F(ShopTest, ASaleAddsWhatItsRowsShow) {
  Open(20);
  AlbumSwitch::AdoptConfigured();
  AlbumSwitch::Begin();
  const auto config = Lookups::Configuration();
  config->bundles.push_back(std::make_shared<Bundle>(Bundle{
      .id = "bonus",
      .goods = {{GoodTypes::Gold, 2000}},
      .cardPacks = {{CollectablesModel::CardPack::Kind::Normal, 2}},
  }));
  // The sale adds the 2000 of the bonus to these 5000: the row must tell 7000, the old 5000 and
  // +40%, as 2000 is 40 percent of 5000.
  Sell({.goods = {{GoodTypes::Gold, 5000}}});
  BeginQuest(R"({ "effect": "ShopSale",
    "bonusBundles": { "ware": "bonus", "goldForDiamonds2": "bonus" } })");
  PopupShop* shop = Show<PopupShop>();
  // Fills the dice for the picture; no expectation below depends on them.
  for (auto* dice : shop->Object().AllBelow<GenericBundleDicePack>(true))
    dice->UpdateItem({.goods = {{GoodTypes::Dice, 5}}});
  Wait(0.1);
  Picture("shop-sale");
  const ShopItem& row = *shop->Object().GetBelow<ShopItem>();
  for (const std::string& told :
       {Extension::AsGoldString(7000), Extension::AsGoldString(5000), std::string("+40%")})
    EXPECT_TRUE(Says(row, told));
  const int gold = Gold();
  Tap(row.Object().GetBelow<PriceButton>()->Object());
  Wait(2);
  EXPECT_EQ(Gold(), gold + 7000);
  EXPECT_TRUE(Says(*PopupManager::Instance().GetCurrentPopup(), Extension::AsGoldString(7000)));
}

TEST_F(ShopTest, GivesTheGoldOfItsRowForTheDiamondsInItsBar) {
  Open(8);
  // The gold is not known beforehand, so the test measures what the wallet gained and then looks
  // for that amount in the row.
  Sell({.minGoldMultiplier = 1, .maxGoldMultiplier = 2});  // a range
  const PopupShop* shop = Show<PopupShop>();
  EXPECT_FALSE(shop->Object().GetBelow<ShopItem>()->Object().Find("offer")->IsActive()) << "no sale";
  EXPECT_TRUE(Says(*shop->Object().GetBelow<DiamondsItem>(), Extension::AsDiamondString(30)));
  const int gold = Gold();
  Tap(shop->Object().GetBelow<PriceButton>()->Object());
  Wait(2);
  EXPECT_TRUE(Says(*shop->Object().GetBelow<ShopItem>(), Extension::AsGoldString(Gold() - gold)));
  // The bar has to follow the purchase: 30 diamonds less the ware's 10.
  EXPECT_TRUE(Says(*shop->Object().GetBelow<DiamondsItem>(), Extension::AsDiamondString(20)));
}

TEST_F(ShopTest, ClosesBehindWhoeverLackedGoldForSomething) {
  Open(8);
  Sell({.goods = {{GoodTypes::Gold, 5000}}});
  // With closeOnPurchase the shop must not come back after the thanks: at the end no popup is left
  // and the callback given in Enter has run.
  Tap(Enter({.closeOnPurchase = true}).Object().GetBelow<PriceButton>()->Object());
  Wait(2);
  const auto* thanks = PopupManager::Instance().GetPopup<PopupGold>();
  ASSERT_TRUE(thanks);
  Tap(thanks->Object().GetBelow<UiButton>()->Object());
  Wait(6);
  EXPECT_FALSE(PopupManager::Instance().GetCurrentPopup());
  EXPECT_TRUE(IsBack);
}

TEST_F(ShopTest, StaysAfterAPurchaseWhereThePlayerHasScrolledTo) {
  Open(8);
  DataFramework::Instance()->IAPHandler().LocalStore()->ListProducts(*Lookups::Configuration());
  PopupShop* shop = Show<PopupShop>();
  const UiRect& rows = *shop->Object().AllBelow<ScrollArea>().at(0)->Content();
  // Drags by 100 pixels from the middle of the shop. The check that the rows moved by more than 10
  // matters, because the comparison at the end would prove nothing if they had stayed at the top.
  Drag(World, PixelOf(shop->Object()), PixelOf(shop->Object()) - glm::vec2(0, 100));
  Wait(2);
  const float place = rows.AnchoredPosition().y;
  EXPECT_GT(place, 10);
  const Label& purse =
      *shop->Object().AllBelow<GoldBar>().at(0)->Object().Find("goldTextField")->Get<Label>();
  const std::string before = purse.Text();
  // Bought by a direct call, since the first row may have been scrolled out of reach.
  shop->Buy(shop->Object().AllBelow<ShopItem>().at(0)->Entry());
  // Steps through three seconds frame by frame, 180 times a sixtieth, so that even a brief change
  // of the purse is caught. The gold may count up only once the thanks are closed.
  for (int frame = 0; frame < 180; ++frame) {
    Wait(1.0 / 60);
    ASSERT_EQ(purse.Text(), before) << "the gold still has to fly, in frame " << frame;
  }
  PopupBase* thanks = PopupManager::Instance().GetCurrentPopup();
  ASSERT_TRUE(thanks && thanks != shop);
  thanks->OnCloseButtonClicked();
  Wait(6);
  EXPECT_EQ(PopupManager::Instance().GetCurrentPopup(), shop);
  // The position must be exactly the one from before, so a rebuild after the purchase may not move
  // the rows at all.
  EXPECT_EQ(rows.AnchoredPosition().y, place);
  EXPECT_NE(purse.Text(), before);
}

}  // namespace
