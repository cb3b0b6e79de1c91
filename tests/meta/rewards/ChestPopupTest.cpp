/*
 * Opens the chest popup with a fixed set of gifts and follows it until it has closed. The first
 * test goes through the normal opening for two chests and counts how often the closing callback
 * runs; the second takes the hurried way through the range of chest kinds. Both need simulated
 * time to pass between a click and its result.
 */
#include <gtest/gtest.h>

#include "core/extension/Extensions.h"
#include "meta/rewards/PopupChestReceivedGoods.h"
#include "tests/kit/Pointer.h"
#include "tests/kit/PopupScene.h"
#include "tests/kit/Says.h"

using namespace Quorvel;

namespace {

std::shared_ptr<ChestRecievedGoodsData> Gifts(ChestType chest) {
  auto data = std::make_shared<ChestRecievedGoodsData>();
  data->chest = chest;
  data->headerText = "For you!";
  // The Undo with amount 0 must never show up; the card pack supplies the last 1 in the expected
  // amounts 1500, 5, 2, 1.
  data->goods = {
      {GoodTypes::Wildcard, 2}, {GoodTypes::Gold, 1500}, {GoodTypes::Undo, 0}, {GoodTypes::Diamond, 5}};
  data->cardPacks = {{CollectablesModel::CardPack::Kind::Basic, 1}};
  return data;
}

std::vector<int> AmountsIn(const PopupBase& popup) {
  std::vector<int> amounts;
  for (const GiftEffect* gift : popup.Object().AllBelow<GiftEffect>()) amounts.push_back(gift->Amount());
  return amounts;
}

}  // namespace

TEST(ChestPopup, OpensLandsEveryGiftAndIsCollectedOnce) {
  PopupScene scene;
  for (const ChestType chest : {ChestType::WorldEnd, ChestType::GiftBoxBig}) {
    int closed = 0;
    const auto data = Gifts(chest);
    data->AfterAction = [&] { ++closed; };
    auto* popup = scene.Open<PopupChestReceivedGoods>(data);
    // A click while the chest is still opening must be ignored: the callback count is still 0 once
    // the gifts have landed.
    popup->OnCollectButtonClicked();  // too early
    scene.Picture(fmt::format("{}-1", NameOf(chest)));
    scene.Wait(0.5);
    scene.Picture(fmt::format("{}-2", NameOf(chest)));
    scene.Wait(2);
    EXPECT_EQ(closed, 0);
    EXPECT_EQ(AmountsIn(*popup), (std::vector{1500, 5, 2, 1})) << "gold first, then diamonds";
    for (const std::string& text :
         {data->headerText, Extension::AsGoldString(1500), std::string("5"), std::string("2")})
      EXPECT_TRUE(Says(*popup, text));
    scene.Picture(fmt::format("{}-3", NameOf(chest)));
    Tap(*popup->Object().Find("panel/content/collectButton"));
    // The tap has already collected, so this second click must not run the callback again.
    popup->OnCollectButtonClicked();
    scene.Wait(3);
    EXPECT_EQ(closed, 1);
    EXPECT_FALSE(PopupManager::Instance().GetCurrentPopup());
  }
}

// A kind without a drawing is reported, which fails the test.
TEST(ChestPopup, DrawsEveryKindOfChest) {
  PopupScene scene;
  // Starts at 1, which leaves out the enum's zero value, and ends with the kind named here; values
  // beyond it aren't drawn.
  for (int chest = 1; chest <= static_cast<int>(ChestType::BattlePassFinalRewardBox); ++chest) {
    const auto data = Gifts(static_cast<ChestType>(chest));
    data->fastCollect = true;  // the gifts come when the player wants them
    auto* popup = scene.Open<PopupChestReceivedGoods>(data);
    EXPECT_TRUE(AmountsIn(*popup).empty());
    // Nothing is shown until the player hurries, so this call has to come before the collecting.
    popup->OnHurried();
    popup->OnCollectButtonClicked();
    scene.Wait(4);
    EXPECT_FALSE(PopupManager::Instance().GetCurrentPopup()) << NameOf(data->chest);
  }
}
