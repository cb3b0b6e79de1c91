#include <gtest/gtest.h>

#include "base/Files.h"
#include "core/Logger.h"
#include "core/services/Localization.h"
#include "engine/platform/Device.h"
#include "framework/config/BuiltInTexts.h"
#include "framework/config/DevicePreferences.h"
#include "framework/config/GameConfigBehaviour.h"
#include "framework/DataFramework.h"
#include "player/ProfilePopups.h"
#include "player/UserConsumables.h"
#include "player/UserDataBehaviour.h"
#include "player/UserProgress.h"
#include "player/UserSettings.h"
#include "presentation/notifications/LocalNotificationHandler.h"
#include "presentation/popups/MessagePopups.h"
#include "presentation/popups/PopupManager.h"
#include "tests/kit/Complaints.h"

using namespace Quorvel;

namespace {

// The whole game without its screens, on a disk that outlives it.
struct OneRun {
  explicit OneRun(const std::filesystem::path& folder) : Disk(World, folder) {
    for (int i = 0; i < 30; ++i) World.Step(0.1);
  }
  void Sync() {
    Services.UserData().SyncWithServer();
    for (int frame = 0; frame < 30; ++frame) World.Step(0.1);
  }
  int Gold() { return Services.UserData().Consumables().CountOf(GoodTypes::Gold); }

  struct Folders {
    Folders(Engine& world, const std::filesystem::path& folder) {
      world.System<Device>().SetFolders(folder, folder / "cache");
      Files::SetPersistentFolder(folder);
    }
  };
  Engine World{{.Assets = "assets", .Packed = "build/packed"}};
  Folders Disk;  // before any service looks for its files
  BuiltInTexts Texts{World.Options().Packed};
  DevicePreferences Preferences{World.System<Device>()};
  DataFramework& Services = *DataFramework::Instance();
};

struct Start : testing::Test {
  Start() { Logger::Start(); }
  ~Start() override {
    SaveFile::WaitForWrites();
    std::filesystem::remove_all(folder);
    Files::SetPersistentFolder(".");
  }
  const std::filesystem::path folder =
      std::filesystem::temp_directory_path() / fmt::format("start-test-{}", ::getpid());
};

TEST_F(Start, GivesANewPlayerHisGoldOnce) {
  int startGold = 0;
  {
    OneRun first(folder);
    startGold = first.Services.GameConfig().StartGold();
    EXPECT_GT(startGold, 0);
    EXPECT_EQ(first.Gold(), 0) << "his progress may come from elsewhere";
    for (int i = 0; i < 3; ++i) first.Sync();
    EXPECT_EQ(first.Gold(), startGold);
    first.World.Quit();
  }
  OneRun second(folder);
  second.Sync();
  EXPECT_EQ(second.Gold(), startGold);
}

TEST_F(Start, SaysThatItGoesOnFromAnOlderState) {
  const auto save = folder / "data.json";
  {
    OneRun first(folder);
    for (const int level : {5, 6}) {
      first.Services.UserData().Progress().SetOldLevelIndex(level);
      first.World.ReportFocus(false);
    }
    first.World.Quit();
    ASSERT_TRUE(Files::Write(save, "?"));
  }
  Complaints complaints;
  OneRun second(folder);
  EXPECT_NE(complaints.Take(), "");
  EXPECT_EQ(second.Services.UserData().Progress().LevelIndex(), 6) << "quitting saved it once more";
  EXPECT_TRUE(PopupManager::Instance().IsPopupOpen<PopupMessage>());
}

TEST_F(Start, BringsTheServersCopyBackWhenEveryFileIsDamaged) {
  {
    OneRun first(folder);
    first.Services.UserData().Progress().SetOldLevelIndex(5);
    first.Services.UserData().Consumables()[GoodTypes::Gold].SetValue(777);
    first.Sync();
    first.World.Quit();
    for (const char* name : {"data.json", "data.json.previous"})
      ASSERT_TRUE(Files::Write(folder / name, "?"));
  }
  Complaints complaints;
  OneRun second(folder);
  EXPECT_NE(complaints.Take(), "");
  EXPECT_EQ(second.Services.UserData().Progress().LevelIndex(), 0);
  second.Sync();
  EXPECT_EQ(second.Services.UserData().Progress().LevelIndex(), 5);
  EXPECT_EQ(second.Gold(), 777);
  EXPECT_TRUE(PopupManager::Instance().IsPopupOpen<PopupMessage>());
}

TEST_F(Start, RemindsWhoeverHasWonALevelToComeBack) {
  OneRun game(folder);
  auto& handler = game.Services.LocalNotificationHandler();
  const auto scheduled = [&] {
    game.World.ReportFocus(false);
    const auto& service = dynamic_cast<const LocalNotificationServiceDesktop&>(handler.Service());
    return std::ranges::count_if(service.Scheduled(), [](const LocalNotification& notification) {
      return notification.Title == Translate("notification_comeback_header");
    });
  };
  EXPECT_EQ(scheduled(), 0);
  game.Services.UserData().Progress().SetOldLevelIndex(1);
  EXPECT_EQ(scheduled(), 1);
}

TEST_F(Start, KeepsAConfirmedNameWhenItsPopupIsClosedBeforeTheServersAnswer) {
  OneRun game(folder);
  auto* popup = PopupManager::Instance().ShowPopup<PopupEditProfile>();
  for (int frame = 0; frame < 10; ++frame) game.World.Step(0.1);
  popup->Object().GetBelow<UiInputField>()->SetText("Bea");
  game.Services.UserData().SyncWithServer();
  popup->OnOkayButtonClicked();
  popup->OnCloseButtonClicked();
  const ProfileSettings& profile = game.Services.UserData().Settings().Profile;
  EXPECT_EQ(profile.UserName.Value(), "Guest");
  for (int frame = 0; frame < 50; ++frame) game.World.Step(0.1);
  EXPECT_EQ(profile.UserName.Value(), "Bea");
}

}  // namespace
