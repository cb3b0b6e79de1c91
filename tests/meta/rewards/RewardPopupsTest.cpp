#include <gtest/gtest.h>

#include "meta/economy/rewards/PopupGold.h"
#include "meta/economy/rewards/PopupGoodsReceived.h"
#include "tests/kit/PopupScene.h"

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
  EXPECT_EQ(amounts, (std::vector{5, 1500, 2}));
  scene.Picture("goods");
  scene.Close();
  scene.Wait(0.2);
  EXPECT_TRUE(isOver);
}

TEST(RewardPopups, GoldIsCollectedOnceThoughNoTopBarIsThere) {
  PopupScene scene;
  int closed = 0;
  auto gold = std::make_shared<GoldData>();
  gold->amount = 2500;
  gold->AfterAction = [&] { ++closed; };
  auto* popup = scene.Open<PopupGold>(gold);
  scene.Picture("gold");
  popup->OnCloseButtonClicked();
  popup->OnCloseButtonClicked();
  scene.Wait(1);
  EXPECT_EQ(closed, 1);
  EXPECT_FALSE(PopupManager::Instance().GetCurrentPopup());
}

TEST(RewardPopups, HaveAPlaceForEveryNumberOfGifts) {
  PopupScene scene;
  const auto layouts = scene.World.System<TemplateSystem>().LoadData<PositionProvider>("GiftPositions");
  for (int count = 0; count <= 24; ++count) EXPECT_EQ(layouts->PositionsFor(count).Count(), count);
}
