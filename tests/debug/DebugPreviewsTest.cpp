#include <gtest/gtest.h>

#include "debug/commands/DebugOutsideCommands.h"
#include "debug/previews/DebugPopupPreviews.h"
#include "engine/input/PointerRelay.h"
#include "player/configuration/GameConfigBehaviour.h"
#include "player/EncryptedJsonFileStorage.h"
#include "player/PlayerData.h"
#include "presentation/notifications/LocalNotificationHandler.h"
#include "presentation/popups/PopupManager.h"
#include "tests/kit/MenuScene.h"
#include "tests/kit/TestAds.h"

using namespace Quorvel;

namespace {

struct DebugPreviewsTest : testing::Test, MenuScene {
  DebugPreviewsTest() { Open(30, 500); }  // less than what is shown to fly
  PopupBase* WaitForPopup() {
    for (int i = 0; i < 180 && !PopupManager::Instance().GetCurrentPopup(); ++i) Step(1);
    Wait(1);
    return PopupManager::Instance().GetCurrentPopup();
  }
};

}  // namespace

TEST_F(DebugPreviewsTest, EveryPreviewOpensItsPopupAndGivesNothing) {
  auto& previews = *Instantiate("debug/PopupPreviews")->Get<DebugPopupPreviews>();
  const int gold = Lookups::Wallet().CountOf(GoodTypes::Gold);
  for (const char* command :
       {"TournamentEnd", "ChangeLeaguePopup", "ShowCrownRunEnd", "ShowHallOfFamePopup", "ShowOvertakePopup",
        "PiggyReceivedGoods", "ShowOutdatedVersionUpdatePopup", "ShowDeprecatedVersionUpdatePopup",
        "ShowPreRegisterPopup", "ShowDailyRewardsPopup"}) {
    SCOPED_TRACE(command);
    CallMethodAbove(previews.Object(), command);
    PopupBase* popup = WaitForPopup();
    ASSERT_TRUE(popup);
    Look(std::string("preview-") + command);
    while (PopupBase* open = PopupManager::Instance().GetCurrentPopup()) {
      PopupManager::Instance().Hide(open);
      Wait(1);
    }
  }
  EXPECT_EQ(Lookups::Wallet().CountOf(GoodTypes::Gold), gold);
}

TEST_F(DebugPreviewsTest, WhoeverEndsTheProgramInAPreviewKeepsNothingOfIt) {
  const int gold = Lookups::Wallet().CountOf(GoodTypes::Gold);
  SceneObject& tools = *Instantiate("debug/PopupPreviews");
  World.KeepAcrossScenes(tools);
  tools.SetAsFirstSibling();  // the program makes them first
  tools.Get<DebugPopupPreviews>()->PiggyReceivedGoods(true);
  ASSERT_TRUE(WaitForPopup());
  EXPECT_GT(Lookups::Wallet().CountOf(GoodTypes::Gold), gold);
  World.Quit();
  SaveFile::WaitForWrites();
  PlayerData saved;
  EXPECT_EQ(EncryptedJsonFileStorage::Load(saved), EncryptedJsonFileStorage::LoadResult::Loaded);
  EXPECT_EQ(saved.Consumables().CountOf(GoodTypes::Gold), gold);
}

TEST_F(DebugPreviewsTest, ATestedAdStaysChosenWhileItPlaysAndGoesWithTheMenu) {
  ReadyAds ads;
  AdsConfiguration& configuration = Lookups::Config().AdsConfiguration();
  SceneObject& none = *Instantiate("debug/AdCommands");
  const UiDropdown& groups = *none.Find("commands/content/adTestGroupsDropdown")->Get<UiDropdown>();
  EXPECT_EQ(groups.ValueText(), "No Groups available");
  EXPECT_FALSE(groups.Interactable());
  none.SetActive(false);
  configuration.LoadFromJson(*Json::Parse(
      R"({"testAdGroups": [{"networkType": "AdMob", "type": "RewardedVideo", "provider": "Leaf", "adUnitId": "x"}]})"));
  none.SetActive(true);
  EXPECT_EQ(groups.ValueText(), "RewardedVideo - Leaf");
  ASSERT_TRUE(configuration.CurrentTestAdGroup);
  none.Get<DebugAdCommands>()->OnPlayCurrentTestAdGroup();
  none.SetActive(false);  // makes way for the ad
  EXPECT_TRUE(configuration.CurrentTestAdGroup);
  ads.Rewarded().MessageLogged.Raise("shown");
  none.SetActive(true);
  EXPECT_EQ(none.Find("adTestGroupMessageEventLogTextField")->Get<Label>()->Text(), "shown");
  none.SetActive(false);
  EXPECT_FALSE(configuration.CurrentTestAdGroup);
}

TEST_F(DebugPreviewsTest, AMessageComesOnceHoweverOftenItIsAskedFor) {
  SceneObject& commands = *Instantiate("debug/NotificationCommands");
  auto& handler = DataFramework::Instance()->LocalNotificationHandler();
  const auto count = [&] {
    handler.ScheduleAllNotifications();
    const auto scheduled = dynamic_cast<LocalNotificationServiceDesktop&>(handler.Service()).Scheduled();
    handler.CancelAllNotifications();
    return std::ranges::count(scheduled, "testKey", &LocalNotification::RewardKey);
  };
  for (int i = 0; i < 3; ++i) commands.Get<DebugNotificationCommands>()->ScheduleGardenLocalNotification();
  EXPECT_EQ(count(), 1);
  commands.Destroy();
  Wait(0.1);
  EXPECT_EQ(count(), 0);
}
