/*
 * Opens the reward popups for goods, gold and bundles and checks what they show and that
 * collecting takes effect once. Most tests follow the same path: fill the data with a callback,
 * open the popup, compare the amounts, tap the collect button, let time pass and look at the
 * callback or the current popup. The test with the top bar runs on the map scene instead, since it
 * compares the bar with the wallet.
 */
#include <gtest/gtest.h>

#include "core/extension/Extensions.h"
#include "meta/rewards/PopupBundle.h"
#include "meta/rewards/PopupChestReceivedGoods.h"
#include "meta/rewards/PopupGold.h"
#include "meta/rewards/PopupGoodsReceived.h"
#include "player/Grant.h"
#include "tests/kit/MenuScene.h"
#include "tests/kit/Pointer.h"
#include "tests/kit/PopupScene.h"
#include "tests/kit/Says.h"
#include "ui/topbar/TopBar.h"

using namespace Quorvel;

TEST(RewardPopups, ShowEveryGoodThatTheBundleBrought) {
  PopupScene scene;
  Bundle bundle;
  bundle.goods = {
      {GoodTypes::Gold, 1500}, {GoodTypes::Diamond, 5}, {GoodTypes::Undo, 0}, {GoodTypes::Wildcard, 2}};
  bool isOver = false;
  Commands::RunOn(PopupManager::Instance().ShowBundlePopupsAndWaitForClose(
                      bundle, {.afterAction = [&] { isOver = true; }}),
                  PopupManager::Instance());
  scene.Wait(0.8);
  auto* popup = PopupManager::Instance().GetPopup<PopupGoodsReceived>();
  ASSERT_TRUE(popup);
  std::vector<int> amounts;
  for (const GoodItem* item : popup->Object().AllBelow<GoodItem>()) amounts.push_back(item->GoodAmount());
  // Diamonds come ahead of gold in this popup, and the Undo with amount 0 is left out.
  EXPECT_EQ(amounts, (std::vector{5, 1500, 2}));
  for (const std::string& text :
       {Translate("pu_goods_header"), std::string("5"), Extension::AsGoldString(1500), std::string("2")})
    EXPECT_TRUE(Says(*popup, text));
  scene.Picture("goods");
  Tap(*popup->Object().Find("panel/content/collectButton"));
  scene.Wait(0.8);
  EXPECT_TRUE(isOver);
}

TEST(RewardPopups, GoldAmongGoodsIsCountedWhenItIsCollectedEachTimeAnew) {
  MenuScene map;
  map.Open(12);
  for (const int amount : {100, 70}) {
    // Read before the grant, because the top bar must go on showing this old count while the popup
    // is open and reach gold + amount only after collecting. The second round starts from the
    // result of the first: from G the bar goes to G + 100, then to G + 170.
    const int gold = Lookups::Wallet().CountOf(GoodTypes::Gold);
    PopupManager::Instance().ShowBundlePopups(
        Grant({.goods = {{GoodTypes::Gold, amount}, {GoodTypes::Undo, 3}}}, "Test", "Test"));
    map.Wait(1);
    const auto* popup = PopupManager::Instance().GetPopup<PopupGoodsReceived>();
    ASSERT_TRUE(popup);
    EXPECT_EQ(popup->Object().AllBelow<GoodItem>().size(), 2u);
    EXPECT_TRUE(Says(*popup, Extension::AsGoldString(amount)));
    EXPECT_TRUE(Says(*TopBar::Instance(), Extension::AsGoldCoinString(gold)));
    Tap(*popup->Object().Find("panel/content/collectButton"));
    // Leaves time for the popup to close and for the bar to count up; the new total is expected
    // only after that.
    map.Wait(6);
    EXPECT_FALSE(popup->IsOpen());
    EXPECT_TRUE(Says(*TopBar::Instance(), Extension::AsGoldCoinString(gold + amount)));
  }
}

// As a club's chest may have none.
TEST(RewardPopups, NoneOpensWhereNoPacksWereWon) {
  PopupScene scene;
  PopupManager::Instance().Run(PopupManager::Instance().GiftPacks({}));
  EXPECT_FALSE(PopupManager::Instance().GetCurrentPopup());
}

TEST(RewardPopups, GoldIsCollectedOnceThoughNoTopBarIsThere) {
  PopupScene scene;
  int closed = 0;
  auto gold = std::make_shared<GoldData>();
  gold->amount = 2500;
  gold->AfterAction = [&] { ++closed; };
  auto* popup = scene.Open<PopupGold>(gold);
  scene.Picture("gold");
  EXPECT_TRUE(Says(*popup, Extension::AsGoldString(2500)));
  Tap(*popup->Object().Find("panel/content/collectButton"));
  // The tap has already collected the gold, so closing as well must not run the callback a second
  // time.
  popup->OnCloseButtonClicked();
  scene.Wait(1);
  EXPECT_EQ(closed, 1);
  EXPECT_FALSE(PopupManager::Instance().GetCurrentPopup());
}

TEST(RewardPopups, HaveAPlaceForEveryNumberOfGifts) {
  PopupScene scene;
  const auto layouts = scene.World.System<TemplateSystem>().LoadData<PositionProvider>("GiftPositions");
  // Zero gifts count too: the layout for them must exist and hold no places.
  for (int count = 0; count <= 24; ++count) EXPECT_EQ(layouts->PositionsFor(count).Count(), count);
}

TEST(RewardPopups, ABundleIsCollectedOnceOrClaimedAsAChest) {
  PopupScene scene;
  int closed = 0;
  // One data object serves all the openings below, so whatever is set on it stays until it is
  // replaced. The bundle changes with each case, while the text and the callback remain.
  const auto data = std::make_shared<PopupBundleData>();
  data->backgroundReward = scene.World.System<SpriteLibrary>().Get("backdrops/garden");
  data->rewardText = "Well done!";
  data->AfterAction = [&] { ++closed; };
  struct Case {
    const char* name;
    OrderedMap<GoodTypes, int> goods;
    std::vector<int> shown;
  };
  // Gold moves to the front and the other goods keep their order: the last case lists 2, 500, 3, 1
  // and shows 500, 2, 3, 1. A good with amount 0 isn't shown.
  for (const Case& one :
       {Case{"gold", {{GoodTypes::Gold, 500}}, {500}},
        {"goods", {{GoodTypes::Undo, 3}, {GoodTypes::Wildcard, 0}}, {3}},
        {"both",
         {{GoodTypes::Wildcard, 2}, {GoodTypes::Gold, 500}, {GoodTypes::Undo, 3}, {GoodTypes::Dice, 1}},
         {500, 2, 3, 1}}}) {
    SCOPED_TRACE(one.name);
    data->bundle = Bundle{.goods = one.goods};
    auto* popup = scene.Open<PopupBundle>(data);
    std::vector<int> amounts;
    for (const auto& item : popup->Object().AllBelow<BundleGroup>().front()->Items())
      amounts.push_back(item->Amount());
    EXPECT_EQ(amounts, one.shown);
    EXPECT_TRUE(Says(*popup, data->rewardText));
    for (const auto& [good, amount] : one.goods) {
      if (amount > 0)
        EXPECT_TRUE(Says(
            *popup, good == GoodTypes::Gold ? Extension::AsGoldString(amount) : fmt::format("x{}", amount)));
    }
    scene.Picture(fmt::format("bundle-{}", one.name));
    // Reset just before collecting, so the 1 expected below belongs to this popup alone. After the
    // loop it is no longer reset and goes on to 2 and 3.
    closed = 0;
    Tap(*popup->Object().Find("panel/content/collectButton"));
    // Hurrying and closing right after the tap must neither collect again nor run the callback
    // twice.
    popup->OnHurried();
    popup->OnCloseButtonClicked();
    scene.Wait(6);
    EXPECT_EQ(closed, 1);
  }

  // With a chest type set, opening the same bundle popup leads to the chest popup, which is why
  // that one is fetched from the manager.
  data->chestType = ChestType::Star;
  scene.Open<PopupBundle>(data);
  auto* chest = PopupManager::Instance().GetPopup<PopupChestReceivedGoods>();
  ASSERT_TRUE(chest);
  scene.Picture("bundle-chest");
  EXPECT_TRUE(Says(*chest, data->rewardText));
  // A single tap is enough here: the gifts are there after 2 seconds, and the popup closes within
  // the next 6 without another.
  Tap(*chest->Object().Find("panel/content/collectButton"));
  scene.Wait(2);
  // The bundle is still the one from the last case of the loop, which holds 3 of Undo.
  EXPECT_TRUE(Says(*chest, "3")) << "undos";
  scene.Wait(6);
  EXPECT_EQ(closed, 2);

  // The chest type from above is still set, but this bundle holds no goods, only a card pack.
  data->bundle = Bundle{.cardPacks = {{CollectablesModel::CardPack::Kind::Basic, 1}}};  // nobody can open it
  scene.Open<PopupBundle>(data);
  scene.Picture("bundle-nothing");
  scene.Close();
  // Closing without collecting anything still has to run the callback, or whoever waits for it
  // would never go on.
  EXPECT_EQ(closed, 3);
  EXPECT_FALSE(PopupManager::Instance().GetCurrentPopup());
}
