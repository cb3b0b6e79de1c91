#include <gtest/gtest.h>

#include "app/Program.h"
#include "base/Files.h"
#include "core/Logger.h"
#include "engine/platform/Device.h"
#include "framework/config/GameConfiguration.h"
#include "framework/DataFramework.h"
#include "player/UserConsumables.h"
#include "player/UserProgress.h"
#include "presentation/popups/PopupManager.h"
#include "standins/QuickLevel.h"
#include "tests/kit/Easel.h"
#include "tests/kit/Pointer.h"
#include "ui/Lookups.h"
#include "ui/map/MapsPage.h"
#include "ui/map/MenuProgressMapUI.h"
#include "ui/map/PlayContainer.h"
#include "ui/title/TitleScreen.h"
#include "ui/UIRoot.h"

namespace Quorvel {
namespace {

// One run of the program, from the title on. Its first two worlds have five levels each. It ends without a
// word, as when the device kills it.
class GameRun {
 public:
  GameRun() {
    MakeCamera(engine_);
    if (Easel::IsLookedAt()) easel_.emplace(engine_, glm::ivec2(1242, 2208));
    engine_.System<Device>().SetFolders(Files::PersistentFolder(), Files::PersistentFolder() / "cache");
    DataFramework::Instance();
    SceneObject& title = engine_.LoadScene("Title");
    engine_.SetActiveScene("Title");
    Instantiate("scenes/Title", &title);
    EXPECT_TRUE(WaitUntil([this] { return engine_.FindFirst<TitleScreen>()->IsReady(); }, 20));
    Look("title");
    auto& root = *engine_.FindFirst<UIRoot>();
    root.SetLevel(root.Object().Add<QuickLevel>());
    Tap(*engine_.FindFirst<TitleScreen>()->Object().Find("canvas/safe/playButton"));
    EXPECT_TRUE(WaitUntil([this] { return engine_.FindScene("Title") == nullptr; }, 5));
    Rest(1);  // a configuration may still be on its way
    ShortenWorlds();
    EXPECT_TRUE(WaitUntil([this] { return IsAtRest(); }, 5));
  }

  void PlayLevel(LevelEndgame::EndgameState outcome) {
    QuickLevel::Outcome = outcome;
    const int level = Menu::Progress().LevelIndex();
    Tap(MapsPage::Instance()->GetContainer<PlayContainer>()->PlayButton().Object());
    ASSERT_TRUE(WaitUntil([] { return MapsPage::Instance()->ContainersFrozen(); }, 3))
        << "level " << level + 1;
    ASSERT_TRUE(WaitUntil([this] { return IsAtRest(); }, 60)) << "after level " << level + 1;
    EXPECT_EQ(Menu::Progress().LevelIndex(), level + (outcome == LevelEndgame::EndgameState::Won ? 1 : 0));
  }
  // As devices do before they end a program.
  void PutAside() { engine_.ReportPause(true); }
  void Rest(double seconds) {
    WaitUntil([] { return false; }, seconds);
  }
  void Look(const std::string& name) {
    if (easel_) easel_->Take("road-" + name);
  }

 private:
  static void ShortenWorlds() {
    const auto configuration = Menu::Configuration();
    int start = 0;
    for (int world = 0; world < 5; ++world) {
      ProgressMap::Path& path = configuration->progressMap.paths[static_cast<std::size_t>(world)];
      path.levelCount = world < 2 ? 5 : 30;
      path.startLevelIndex = std::exchange(start, start + path.levelCount);
      path.rewards = {};
      path.hardLevels = {};
    }
    configuration->PrepareData();
    MapsPage::Instance()->GetContainer<MenuProgressMapUI>()->RebuildPath();
  }
  bool IsAtRest() const {
    return !MapsPage::Instance()->ContainersFrozen() && !engine_.FindFirst<UIRoot>()->IsSwitching() &&
           !PopupManager::Instance().GetCurrentPopup();
  }
  template <class F>
  bool WaitUntil(F&& isTrue, double seconds) {
    for (double time = 0; time < seconds; time += 1.0 / 60) {
      engine_.Step(1.0 / 60);
      if (isTrue()) return true;
    }
    return false;
  }

  Engine engine_{AssetFolders()};
  std::optional<Easel> easel_;
};

TEST(Road, LeadsFromTheTitleIntoTheThirdWorldAndIsStillThereAfterTheProgramWasKilled) {
  Logger::Start();
  Files::SetPersistentFolder(std::filesystem::path(testing::TempDir()) / fmt::format("road-{}", ::getpid()));
  using enum LevelEndgame::EndgameState;
  int gold = 0;
  {
    GameRun first;
    first.Look("map");
    for (int level = 0; level < 10; ++level) {
      first.PlayLevel(Won);
      if (level == 2) first.PlayLevel(Lost);
      if (level == 4) first.Look("world-2");
    }
    first.Look("world-3");
    EXPECT_EQ(MapsPage::Instance()->GetContainer<MenuProgressMapUI>()->Steps().front()->LevelIndex(), 10);
    gold = Menu::Wallet().CountOf(GoodTypes::Gold);
    first.PutAside();
  }
  GameRun second;
  EXPECT_EQ(Menu::Progress().LevelIndex(), 10);
  EXPECT_EQ(Menu::Wallet().CountOf(GoodTypes::Gold), gold);
  second.Look("again");
}

}  // namespace
}  // namespace Quorvel
