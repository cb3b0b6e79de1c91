#include <gtest/gtest.h>

#include "engine/input/InputSystem.h"
#include "engine/platform/Device.h"
#include "presentation/popups/PopupVersionUpdate.h"
#include "tests/kit/PopupScene.h"

using namespace Quorvel;

TEST(VersionUpdate, CanOnlyBeClosedWhileThisVersionMayBePlayed) {
  PopupScene scene;
  scene.World.LoadScene("Menu");
  scene.World.SetActiveScene("Menu");
  const auto pressBack = [&] {
    scene.World.System<InputSystem>().PressBack();
    scene.Wait(0.6);
  };
  std::string opened;
  scene.World.System<Device>().Connect({.OpenAddress = [&](const std::string& address) {
    opened = address;
    return true;
  }});
  auto* popup = scene.Open<PopupVersionUpdate>(
      std::make_shared<VersionUpdateData>(VersionStatus::RunningButNewVersionAvailable));
  pressBack();
  EXPECT_FALSE(popup->IsOpen());
  popup = scene.Open<PopupVersionUpdate>(std::make_shared<VersionUpdateData>(VersionStatus::Deprecated));
  scene.Picture("version-update");
  pressBack();
  EXPECT_TRUE(popup->IsOpen());
  popup->OnUpdateButtonClicked();
  EXPECT_TRUE(opened.starts_with("https://")) << opened;
  EXPECT_TRUE(popup->IsOpen());
}
