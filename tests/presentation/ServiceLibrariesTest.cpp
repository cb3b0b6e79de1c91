#include "app/ServiceLibraries.h"
#include "sdk/common/more/AppBehavior.h"
#include "sdk/common/Services.h"
#include "tests/presentation/ServicesTest.h"

using namespace Quorvel;

// The game's side of them: frames, pauses, the way to the servers and what is known of the device.
TEST_F(ServicesTest, TheServiceLibrariesLiveWithTheGame) {
  Kelvora::CommonServices& common = Scene.World.FindFirst<ServiceLibraries>()->Common();
  EXPECT_EQ(common.Settings.RuntimeEnvironment, Kelvora::RuntimeEnvironment::Staging)
      << "test builds leave the services of real players alone";
  EXPECT_TRUE(common.Settings.ApplicationDataPath.string().starts_with(Folder.string()));

  const auto answer = common.Http({.Uri = "https://ccpa.local/"});
  std::vector<Kelvora::Future<Kelvora::HttpResponse>> nowhere;
  for (int i = 0; i < 5; ++i) nowhere.push_back(common.Http({.Uri = "https://nobody.local/"}));
  Scene.Wait(0.2);
  EXPECT_TRUE(answer.IsDone() && !answer.Exception());
  EXPECT_TRUE(nowhere.back().Exception());
  EXPECT_TRUE(common.Network.Online()) << "a missing server is no missing network";

  Scene.World.ReportPause(true);
  EXPECT_TRUE(common.Main.IsPaused());
  Scene.World.ReportPause(false);
  EXPECT_FALSE(common.Main.IsPaused());
}

TEST_F(ServicesTest, TheServiceLibrariesHearOfFramesWithoutCausingAny) {
  auto& behavior = Scene.World.FindFirst<ServiceLibraries>()->Common().Service<Kelvora::AppBehavior>();
  Scene.Wait(3);
  std::string heard;
  const Subscription listening[] = {behavior.OnFixedUpdate.Subscribe([&] { heard += "fixed "; }),
                                    behavior.OnUpdate.Subscribe([&] { heard += "frame "; }),
                                    behavior.OnLateUpdate.Subscribe([&] { heard += "late"; })};
  Scene.World.TakeChanged();
  Scene.World.Step(Engine::PhysicsStep);
  EXPECT_EQ(heard, "fixed frame late");
  EXPECT_FALSE(Scene.World.HasChanged());
}
