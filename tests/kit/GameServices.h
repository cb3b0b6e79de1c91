#pragma once

#include "analytics/AnalyticsDataDispatcher.h"
#include "app/Program.h"
#include "base/Files.h"
#include "core/Logger.h"
#include "engine/platform/Device.h"
#include "framework/DataFramework.h"

namespace Quorvel {

// All services of the game with the local servers, in a folder of their own.
struct GameServices {
  GameServices() {
    Logger::Start();
    Files::SetPersistentFolder(home.Path);
    World.System<Device>().SetFolders(home.Path, home.Path / "cache");
  }
  // Until all of them have started.
  void Start() {
    DataFramework::Instance();
    for (int i = 0; i < 600 && !DataFramework::Instance()->IsStarted(); ++i) Step(1);
    EXPECT_TRUE(DataFramework::Instance()->IsStarted());
  }
  void Step(int frames) {
    for (int i = 0; i < frames; ++i) World.Step(1.0 / 60);
  }
  AnalyticsEvents& Analytics() { return DataFramework::Instance()->AnalyticsDataDispatcher(); }

 private:
  struct Home {
    std::filesystem::path Path =
        std::filesystem::path(testing::TempDir()) / fmt::format("services-{}", getpid());
    ~Home() {
      std::error_code ignored;  // the last save may still be on its way
      std::filesystem::remove_all(Path, ignored);
    }
  } home;

 public:
  Engine World{AssetFolders()};
};

}  // namespace Quorvel
