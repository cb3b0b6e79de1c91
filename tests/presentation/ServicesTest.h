#pragma once

#include <gtest/gtest.h>

#include "base/Files.h"
#include "core/Logger.h"
#include "engine/platform/Device.h"
#include "framework/config/BuiltInTexts.h"
#include "framework/config/DevicePreferences.h"
#include "framework/DataFramework.h"
#include "player/SaveFile.h"
#include "tests/kit/PackedFolder.h"
#include "tests/kit/PopupScene.h"

namespace Quorvel {

// Popups with all services of the game behind them, which have a backend of their own and a folder that goes
// with the test.
struct ServicesTest : testing::Test {
  ServicesTest() {
    Logger::Start();
    Files::SetPersistentFolder(Folder);
    Scene.World.System<Device>().SetFolders(Folder, Folder);
    DataFramework::Instance();
    Scene.Wait(1);
  }

  struct TemporaryFolder : std::filesystem::path {
    TemporaryFolder() : path(std::filesystem::temp_directory_path() / fmt::format("services-{}", getpid())) {}
    ~TemporaryFolder() {
      SaveFile::WaitForWrites();  // else the next test finds this one's player
      Files::SetPersistentFolder("");
      std::error_code ignored;
      std::filesystem::remove_all(*this, ignored);
    }
  } Folder;  // goes after the services, which save to the end
  PopupScene Scene;
  BuiltInTexts Texts{PackedFolder};
  DevicePreferences Store{Scene.World.System<Device>()};
};

}  // namespace Quorvel
