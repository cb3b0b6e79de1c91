#include "engine/assets/AddressSystem.h"
#include "engine/render/DrawSystem.h"
#include "presentation/assets/AddressableManager.h"
#include "presentation/popups/MessagePopups.h"
#include "presentation/popups/PopupManager.h"
#include "tests/kit/MenuScene.h"
#include "ui/map/CrownRunWay.h"
#include "ui/map/IOnMap.h"
#include "ui/map/MapRecords.h"

namespace Quorvel {
namespace {

struct CrownRunWayTest : testing::Test, MenuScene, IOnMap<CrownRunOnMap> {
  std::optional<CrownRunOnMap> Now() const override { return Run; }
  SceneObject& Show() { return *Instantiate("map/CrownRunWay"); }
  static void ExpectFigureAt(const SceneObject& way, const std::string& stop, int lights) {
    EXPECT_LT(glm::distance(way.Find("figure")->Position(), way.Find(stop)->Position()), 0.01f) << stop;
    int lit = 0;
    for (int i = 1; i <= 5; ++i) lit += way.Find(fmt::format("stop{}/light", i))->IsActive();
    EXPECT_EQ(lit, lights) << stop;
  }

  std::optional<CrownRunOnMap> Run = CrownRunOnMap{};
  Service<IOnMap<CrownRunOnMap>> Answers{*this};
};

TEST_F(CrownRunWayTest, CrownsLeadToTheFootOfTheThroneAndTheFirstPlaceOntoIt) {
  struct Case {
    int Score;
    std::optional<int> Rank;
    std::string Stop;
    int Lights;
  };
  for (const Case& one : {Case{0, {}, "start", 0},
                          {25, 20, "stop1", 1},
                          {100, 1, "stop3", 3},
                          {100'000, 1, "stop5", 5},
                          {3, 0, "throne", 5}}) {
    Run = {.Rank = one.Rank, .Score = one.Score};
    SceneObject& way = Show();
    Step(2);
    ExpectFigureAt(way, one.Stop, one.Lights);
    way.Destroy();
  }
}

TEST_F(CrownRunWayTest, APictureThatCouldNotBeLoadedIsThereWhenTheMapComesBack) {
  double& delay = World.System<AddressSystem>().Delay;
  delay = AddressableManager::DefaultTimeout + 1;
  SceneObject& way = Show();
  Wait(delay + 1);
  ASSERT_FALSE(way.Find("picture")->IsActive());
  delay = 0;
  way.SetActive(false);
  way.SetActive(true);
  Wait(0.1);
  EXPECT_TRUE(way.Find("picture")->IsActive());
}

TEST_F(CrownRunWayTest, TheFigureHopsOnForNewCrownsAndThenNothingIsDrawn) {
  SceneObject& way = Show();
  Wait(1);
  Run->Score = 50;
  Wait(0.5);
  ExpectFigureAt(way, "start", 0);
  Wait(2.5);
  ExpectFigureAt(way, "stop2", 2);
  if (const auto* screen = dynamic_cast<SilentBackEnd*>(&World.System<DrawSystem>().BackEnd())) {
    const int pictures = screen->Pictures;
    Wait(1);
    EXPECT_EQ(screen->Pictures, pictures);
  }

  // The player goes on in the middle of the next one.
  Run->Score = 100;
  Wait(1.5);
  way.SetActive(false);
  Wait(1);
  way.SetActive(true);
  Wait(0.1);
  ExpectFigureAt(way, "stop3", 3);
  EXPECT_EQ(UiRect::Of(*way.Find("figure/body"))->AnchoredPosition().y, 0) << "on the ground";

  Run->Score = 0;  // the next run
  Wait(0.5);
  ExpectFigureAt(way, "start", 0);
}

TEST_F(CrownRunWayTest, AHopThatAPopupCoversBeginsAnewWhenItHasGone) {
  SceneObject& way = Show();
  Wait(1);
  Run->Score = 50;
  Wait(1.5);
  PopupManager::Instance().ShowPopup<PopupMessage>(std::make_shared<MessageData>());
  const UiRect& body = *UiRect::Of(*way.Find("figure/body"));
  EXPECT_GT(body.AnchoredPosition().y, 0) << "in the air";
  Wait(3);
  EXPECT_EQ(body.AnchoredPosition().y, 0);
  EXPECT_FALSE(way.Find("stop2/light")->IsActive());
  PopupManager::Instance().GetCurrentPopup()->OnCloseButtonClicked();
  Wait(3.5);
  ExpectFigureAt(way, "stop2", 2);
}

}  // namespace
}  // namespace Quorvel
