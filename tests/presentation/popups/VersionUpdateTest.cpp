#include <gtest/gtest.h>

#include "engine/input/InputSystem.h"
#include "engine/platform/Device.h"
#include "presentation/popups/PopupVersionUpdate.h"
#include "tests/kit/Pointer.h"
#include "tests/kit/PopupScene.h"
#include "tests/kit/Says.h"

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
  const SceneObject& cross = *popup->Object().Find("panel/closeButton");
  for (const char* term : {"pu_versionupdate_header", "pu_versionupdate_message"})
    EXPECT_TRUE(Says(*popup, Translate(term))) << term;
  EXPECT_TRUE(cross.IsActive());
  pressBack();
  EXPECT_FALSE(popup->IsOpen());
  popup = scene.Open<PopupVersionUpdate>(std::make_shared<VersionUpdateData>(VersionStatus::Deprecated));
  scene.Picture("version-update");
  EXPECT_TRUE(Says(*popup, Translate("pu_versionupdate_message_mandatory")));
  EXPECT_FALSE(cross.IsActive());
  pressBack();
  EXPECT_TRUE(popup->IsOpen());
  popup->OnUpdateButtonClicked();
  EXPECT_TRUE(opened.starts_with("https://")) << opened;
  EXPECT_TRUE(popup->IsOpen());
}

TEST(VersionUpdate, WhoHasClosedItIsNotSentToTheStoreByAQuickTap) {
  PopupScene scene;
  int opened = 0;
  scene.World.System<Device>().Connect({.OpenAddress = [&](const std::string&) {
    ++opened;
    return true;
  }});
  const auto data = std::make_shared<VersionUpdateData>(VersionStatus::RunningButNewVersionAvailable);
  const auto buttonOf = [](const PopupBase* popup) -> SceneObject& {
    return *popup->Object().Find("panel/content/buttons/updateButton");
  };
  const PopupBase* popup = scene.Open<PopupVersionUpdate>(data);
  Tap(*popup->Object().Find("panel/closeButton"));
  Tap(buttonOf(popup));
  EXPECT_EQ(opened, 0);
  scene.Wait(1);
  Tap(buttonOf(scene.Open<PopupVersionUpdate>(data)));
  EXPECT_EQ(opened, 1) << "when it comes again";
}
