#include <gtest/gtest.h>

#include "framework/config/GameConfiguration.h"
#include "meta/ads/IAdProvider.h"
#include "meta/daily/HatStreakItem.h"
#include "meta/daily/PopupDailyReward.h"
#include "player/device/ScreenObserver.h"
#include "presentation/popups/PopupManager.h"
#include "tests/kit/MenuScene.h"
#include "tests/kit/StoppedClock.h"
#include "ui/topbar/TopBar.h"

using namespace Quorvel;

namespace {

struct DailyRewardTest : testing::Test, MenuScene {};

struct OpenMap : testing::Test, StoppedClock, MenuScene {
  OpenMap() : StoppedClock(1'709'668'800'000) {}  // a Tuesday evening
};

TEST_F(DailyRewardTest, ShowsTheGiftAmongItsDaysAndLetsGoWhenItIsCollected) {
  Open(12, 5000);
  PopupManager& popups = PopupManager::Instance();
  for (const int day : {2, 6}) {
    auto data = std::make_shared<DailyRewardData>();
    data->headerText = "Daily gift";
    data->streakId = 1;
    data->streakClaims = day;
    data->streakKeysToCollect = 4;
    data->keysAcquired = day == 6 ? 4 : 3;
    data->receivedBundle = *Lookups::Configuration()->GetBundleById(fmt::format("daily{}", day + 1));
    if (day == 6) {
      data->receivedBundle->goods[GoodTypes::LoginStreakKey] = 1;
      data->finalReward = *Lookups::Configuration()->GetBundleById("dailyChest");
    }
    auto* popup = popups.ShowPopup<PopupDailyReward>(data);
    const SceneObject& window = popup->Object();
    const auto daysHad = [&] {
      return std::ranges::count_if(window.AllBelow<HatStreakItem>(), [](const HatStreakItem* one) {
        return one->Object().Find("completedSign")->IsActive();
      });
    };
    Wait(0.5);
    EXPECT_EQ(daysHad(), day);
    popup->OnCloseButtonClicked();  // not before it was seen
    Wait(6);
    ASSERT_TRUE(popup->IsOpen());
    Picture(fmt::format("daily-{}", day + 1));
    EXPECT_EQ(TopBar::Instance()->ShownGold(), day == 6 ? 2200 : 4700)
        << "the gift isn't collected yet, and the chest is still closed";
    EXPECT_EQ(daysHad(), day + 1);
    EXPECT_EQ(window.Find("panel/content/streak/keys/keysText")->Get<Label>()->Text(), "3/4");
    Tap(*window.Find("panel/content/collectButton"));
    Wait(day == 6 ? 4 : 6);
    EXPECT_EQ(window.Find("panel/content/streak/keys/keysText")->Get<Label>()->Text(),
              day == 6 ? "4/4" : "3/4");
    if (day == 6) {
      EXPECT_NE(popups.GetCurrentPopup(), popup) << "the chest of the streak";
      EXPECT_EQ(TopBar::Instance()->ShownGold(), 5000);
      Wait(5);
      popups.GetCurrentPopup()->OnCloseButtonClicked();
      Wait(8);
    }
    EXPECT_FALSE(popups.GetCurrentPopup());
  }
}

TEST_F(DailyRewardTest, GoldForAnAdJoinsTheGoldOfTheDay) {
  Open(12, 5000);
  auto data = std::make_shared<DailyRewardData>();
  data->streakId = 1;
  data->streakClaims = 2;
  data->receivedBundle = Bundle{.goods = {{GoodTypes::Gold, 300}, {GoodTypes::Undo, 1}}};
  Service<IAdProvider>::Get()->Rewarded().DestroyLoadedAds();
  auto* popup = PopupManager::Instance().ShowPopup<PopupDailyReward>(data);
  Wait(1);
  const auto& ad = *popup->Object().AllBelow<YieldButton>().at(0);
  EXPECT_FALSE(ad.IsInteractable()) << "it has just loaded, but the gift comes first";
  Wait(5);
  Tap(ad.Object());
  Wait(8);
  EXPECT_EQ(Lookups::Wallet().CountOf(GoodTypes::Gold), 5150);
  Look("daily-ad-hops");
  Wait(3);
  EXPECT_EQ(popup->Object().AllBelow<GiftEffectBasic>().at(0)->GetGoldGiftItem()->Amount(), 450);
  EXPECT_FALSE(ad.Object().IsActive()) << "one a day";
  popup->OnCollectButtonClicked();
  Wait(8);
  EXPECT_FALSE(PopupManager::Instance().GetCurrentPopup());
}

// A laptop that was closed over night: nothing tells the program that it was away.
TEST_F(OpenMap, BringsEachDaysGiftAlsoWhenTheLastOneIsStillOpen) {
  Open(12);
  ScreenObserver& screen = DataFramework::Instance()->ScreenObserver();
  for (const char* name : {"Title", "Menu"}) screen.SetCurrentSceneName(name);
  Now += Hour;
  PopupManager& popups = PopupManager::Instance();
  const Setting<int>& claims = Lookups::Progress().DailyLogin->StreakClaims;
  for (int day = 1; day <= 3; ++day) {
    Now += Day;
    for (int second = 0; second < 100 && claims.Value() < day; ++second) {
      if (PopupBase* popup = popups.GetCurrentPopup()) popup->OnCloseButtonClicked();
      Wait(1);
      EXPECT_FALSE(DataFramework::Instance()->ShowSpinner()) << "nobody has asked for anything";
    }
    Wait(1);
    EXPECT_EQ(claims.Value(), day);
    EXPECT_TRUE(popups.IsPopupOpen<PopupDailyReward>());
  }
}

TEST_F(OpenMap, BringsTheGiftAtOnceToWhoeverReturnsToTheProgram) {
  Open(12);
  ScreenObserver& screen = DataFramework::Instance()->ScreenObserver();
  for (const char* name : {"Title", "Menu"}) screen.SetCurrentSceneName(name);
  Wait(2);
  World.ReportFocus(false);
  Now += Day + Hour;
  World.ReportFocus(true);
  Wait(6);
  EXPECT_TRUE(PopupManager::Instance().IsPopupOpen<PopupDailyReward>());
}

}  // namespace
