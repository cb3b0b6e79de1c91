#include <gtest/gtest.h>

#include "base/Files.h"
#include "core/Logger.h"
#include "engine/platform/Device.h"
#include "framework/config/BuiltInTexts.h"
#include "framework/config/DevicePreferences.h"
#include "framework/config/GameConfigBehaviour.h"
#include "framework/DataFramework.h"
#include "player/UserConsumables.h"
#include "player/UserDataBehaviour.h"
#include "player/UserProgress.h"

using namespace Quorvel;

namespace {

// The whole game without its screens, on a disk that outlives it.
struct OneRun {
  explicit OneRun(const std::filesystem::path& folder) {
    World.System<Device>().SetFolders(folder, folder / "cache");
    Files::SetPersistentFolder(folder);
    for (int i = 0; i < 30; ++i) World.Step(0.1);
  }
  int Gold() { return Services.UserData().Consumables().CountOf(GoodTypes::Gold); }

  Engine World{{.Assets = "assets", .Packed = "build/packed"}};
  BuiltInTexts Texts{World.Options().Packed};
  DevicePreferences Preferences{World.System<Device>()};
  DataFramework& Services = *DataFramework::Instance();
};

}  // namespace

TEST(Start, GivesANewPlayerHisGoldOnce) {
  Logger::Start();
  const auto folder = std::filesystem::temp_directory_path() / fmt::format("start-test-{}", ::getpid());
  int startGold = 0;
  {
    OneRun first(folder);
    startGold = first.Services.GameConfig().StartGold();
    EXPECT_GT(startGold, 0);
    EXPECT_EQ(first.Gold(), 0) << "his progress may come from elsewhere";
    for (int i = 0; i < 3; ++i) {
      first.Services.UserData().SyncWithServer();
      for (int frame = 0; frame < 30; ++frame) first.World.Step(0.1);
    }
    EXPECT_EQ(first.Gold(), startGold);
    first.World.Quit();
  }
  OneRun second(folder);
  second.Services.UserData().SyncWithServer();
  for (int frame = 0; frame < 30; ++frame) second.World.Step(0.1);
  EXPECT_EQ(second.Gold(), startGold);
  std::filesystem::remove_all(folder);
}
