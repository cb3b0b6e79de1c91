#include <gtest/gtest.h>

#include "meta/battlepass/PopupBattlePassPage.h"
#include "meta/collectables/AlbumSwitch.h"
#include "meta/rewards/bundles/PopupStickerPackInfo.h"
#include "meta/rewards/RewardItem.h"
#include "meta/shop/PopupGemShop.h"
#include "meta/shop/PopupGemShopItemsInfo.h"
#include "meta/shop/PopupShop.h"
#include "meta/shop/purchase/IAPHandler.h"
#include "meta/shop/purchase/Price.h"
#include "meta/shop/purchase/StoreInProcess.h"
#include "meta/shop/ShopItem.h"
#include "presentation/popups/PopupManager.h"
#include "tests/kit/MenuScene.h"
#include "tests/kit/RunningPass.h"
#include "tests/kit/RunningQuest.h"
#include "tests/kit/StoppedClock.h"
#include "ui/topbar/GoldBar.h"

using namespace Quorvel;

namespace {

struct ShopTest : testing::Test, MenuScene {
  template <class T>
  T* Show(std::shared_ptr<ShopPopupData> data = std::make_shared<ShopPopupData>()) {
    T* popup = PopupManager::Instance().ShowPopup<T>(data);
    Wait(1);
    return popup;
  }
  void OpenWithPass() {
    const Json events = Lookups::Configuration()->events;
    Open(20);
    const auto pass = OfferPass(events);
    ASSERT_TRUE(pass);
    BeginPass(*pass);
  }
};

TEST_F(ShopTest, WithoutMoneyTheShopStillSells) {
  Open(8);
  Lookups::Wallet()[GoodTypes::Diamond].SetValue(100);
  auto data = std::make_shared<ShopPopupData>();
  data->allowAdGoldProduct = true;
  Show<PopupShop>(data);
  Picture("shop");
  Show<PopupGemShop>();
  Picture("gemshop");
}

TEST_F(ShopTest, WhoHasOpenedItHimselfIsHeardThoughHeTapsTooSoonAndAgain) {
  Open(8);
  Lookups::Wallet()[GoodTypes::Diamond].SetValue(100);
  const PopupGemShop* shop =
      PopupManager::Instance().ShowPopup<PopupGemShop>(std::make_shared<ShopPopupData>());
  const auto hasPaid = [] { return Lookups::Wallet().CountOf(GoodTypes::Diamond) < 100; };
  for (int tap = 0; tap < 5 && !hasPaid(); ++tap) {
    Wait(0.4);
    TapAnyway(shop->Object().GetBelow<PriceButton>()->Object());
  }
  EXPECT_TRUE(hasPaid());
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
  const std::int64_t started = state.StartedTimestamp.Value();
  state.StartedTimestamp.SetValue(1);  // long ago
  row->OnBuyButtonClicked();
  EXPECT_FALSE(row->Object().IsActive()) << "nobody pays for a pass that has just ended";
  state.StartedTimestamp.SetValue(started);
  shop->Rebuild();
  for (int tap = 0; tap < 2; ++tap) row->OnBuyButtonClicked();
  Wait(3);
  EXPECT_TRUE(state.IsGolden.Value());
  EXPECT_EQ(Lookups::Wallet().CountOf(GoodTypes::Diamond), 60);
  EXPECT_FALSE(row->Object().IsActive());
  PopupBase* thanks = PopupManager::Instance().GetCurrentPopup();
  ASSERT_TRUE(thanks && thanks != shop);
  thanks->OnCloseButtonClicked();
  Wait(6);
  EXPECT_TRUE(dynamic_cast<PopupBattlePassPage*>(PopupManager::Instance().GetCurrentPopup()));
}

TEST_F(ShopTest, WhatComesWithTheGoldenPassLeavesItsWordsFree) {
  OpenWithPass();
  const auto bundle = Lookups::Configuration()->GetBundleById("BattlePassGold");
  ASSERT_TRUE(bundle);
  PopupShop* shop = Show<PopupShop>();
  const SceneObject& row = shop->Object().AllBelow<CustomShopItem>().at(0)->Object();
  using enum GoodTypes;
  for (const GoodTypes good : {Gold, Wildcard, Undo, CardDraw, Diamond, FreePlay}) {
    bundle->goods[good] = 10;
    shop->Rebuild();
    Wait(0.1);
    const auto tiles = row.AllBelow<RewardItem>();
    EXPECT_EQ(tiles.size(), bundle->goods.size());
    for (const char* other : {"promise", "timeLeft", "buyButton"}) {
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
  for (auto& entry : config->core.config)
    entry.freeGold.cardPacks = {{CollectablesModel::CardPack::Kind::Normal, 1}};
  auto data = std::make_shared<ShopPopupData>();
  data->allowAdGoldProduct = true;
  PopupShop* shop = Show<PopupShop>(data);
  Picture("shop-packs");
  for (ShopItem* row : shop->Object().AllBelow<ShopItem>()) row->ShowPackInfo();  // one has some
  Wait(1);
  auto* info = dynamic_cast<PopupStickerPackInfo*>(PopupManager::Instance().GetCurrentPopup());
  ASSERT_TRUE(info);
  info->OnCloseButtonClicked();
  Wait(1);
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
    const StoppedClock clock(Lookups::Progress().Collectables->EndTimestamp.Value());
    auto& button = *row->Object().GetBelow<PriceButton>();
    button.Click();
    Wait(1);
    EXPECT_EQ(Lookups::Wallet().CountOf(GoodTypes::Diamond), 100) << "the row changes first";
    button.Click();
    Wait(1);
    EXPECT_LT(Lookups::Wallet().CountOf(GoodTypes::Diamond), 100);
    return;
  }
  FAIL() << "no row has packs";
}

TEST_F(ShopTest, TheGemShopListsOnlyWhatCostsDiamonds) {
  Open(8);
  auto& products = Lookups::Configuration()->userInterface.gemShop.products;
  const std::size_t boxes = products.size();
  for (const char* other : {"ladder1", "ladder2", "goldPack1"}) {  // free, for gold, for money
    products.push_back(products.front());
    products.back().bundleId = other;
  }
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
  BeginQuest(R"({ "effect": "ShopSale",
    "bonusBundles": { "goldForDiamonds1": "bonus", "goldForDiamonds2": "bonus" } })");
  Lookups::Wallet()[GoodTypes::Diamond].SetValue(30);
  PopupShop* shop = Show<PopupShop>();
  for (auto* dice : shop->Object().AllBelow<GenericBundleDicePack>(true))
    dice->UpdateItem({.goods = {{GoodTypes::Dice, 5}}});
  Wait(0.1);
  Picture("shop-sale");
  const int gold = Lookups::Wallet().CountOf(GoodTypes::Gold);
  const ShopEntry entry = shop->Object().AllBelow<ShopItem>().at(0)->Entry();
  shop->Buy(entry);
  Wait(2);
  EXPECT_EQ(Lookups::Wallet().CountOf(GoodTypes::Gold), gold + 5000 + 2000);
}

TEST_F(ShopTest, StaysAfterAPurchaseWhereThePlayerHasScrolledTo) {
  Open(8);
  DataFramework::Instance()->IAPHandler().LocalStore()->ListProducts(*Lookups::Configuration());
  PopupShop* shop = Show<PopupShop>();
  const UiRect& rows = *shop->Object().AllBelow<ScrollArea>().at(0)->Content();
  Drag(World, PixelOf(shop->Object()), PixelOf(shop->Object()) - glm::vec2(0, 100));
  Wait(2);
  const float place = rows.AnchoredPosition().y;
  EXPECT_GT(place, 10);
  const Label& purse =
      *shop->Object().AllBelow<GoldBar>().at(0)->Object().Find("goldTextField")->Get<Label>();
  const std::string before = purse.Text();
  shop->Buy(shop->Object().AllBelow<ShopItem>().at(0)->Entry());
  for (int frame = 0; frame < 180; ++frame) {
    Wait(1.0 / 60);
    ASSERT_EQ(purse.Text(), before) << "the gold still has to fly, in frame " << frame;
  }
  PopupBase* thanks = PopupManager::Instance().GetCurrentPopup();
  ASSERT_TRUE(thanks && thanks != shop);
  thanks->OnCloseButtonClicked();
  Wait(6);
  EXPECT_EQ(PopupManager::Instance().GetCurrentPopup(), shop);
  EXPECT_EQ(rows.AnchoredPosition().y, place);
  EXPECT_NE(purse.Text(), before);
}

}  // namespace
