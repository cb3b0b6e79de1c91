#include "engine/assets/AddressSystem.h"
#include "framework/config/ConfigurationDelta.h"
#include "meta/chests/StarChestSetting.h"
#include "meta/garden/RefillReward.h"
#include "player/UserSettings.h"
#include "tests/tutorial/MapLessons.h"
#include "ui/map/PlayContainer.h"

using namespace Quorvel;

namespace {

struct MapLesson {
  const char* Name;
  void (*Open)(MapLessons& map);
  void (*Start)(MapLessons& map, const char* name) = [](MapLessons& map, const char* name) {
    map.Start(name);
  };
};

template <int levelIndex>
void OpenAt(MapLessons& map) {
  map.Open(levelIndex);
}
// Where worlds are completed with stars.
template <int levelIndex, int world>
void OpenWithStars(MapLessons& map) {
  map.Open(levelIndex);
  Lookups::Configuration()->core.globalConfig.emplace().useLevellessProgress = true;
  Lookups::Progress().LevellessPathIndex.SetValue(world);
  Lookups::Progress().LevellessIndex.SetValue(levelIndex);
  MapsPage::Instance()->UpdateContent();
}

const MapLesson mapLessons[] = {
    {"FTUE_ExplainGold", OpenAt<1>},
    {"FTUE_ExplainStarChest", OpenAt<2>},
    {"FTUE_ExplainGarden", OpenAt<4>},
    {"FTUE_FullGarden", OpenAt<5>,
     [](MapLessons& map, const char* name) {
       RefillReward::Current().UpdateRefillRewardTimestamps(0);
       map.Wait(0.1);
       map.Start(name);
     }},
    {"FTUE_FullStarChest", OpenAt<6>,
     [](MapLessons& map, const char* name) {
       Lookups::Progress().StarChest->Stars.SetValue(1000);
       map.Start(name);
     }},
    {"FTUE_ExplainStarProgress", OpenWithStars<2, 0>},
    {"FTUE_ExplainBoost", OpenWithStars<12, 2>},
    {"FTUE_ExplainClub", [](MapLessons& map) { map.Open(21), map.Wait(2); }},
    {"FTUE_ExplainProfile",
     [](MapLessons& map) {  // guests have another name in each language
       map.Open(21);
       auto& texts = map.World.System<LocalizationManager>();
       texts.SetCurrentLanguage(texts.EnabledLanguages().back());
     }},
    {"FTUE_ExplainCollectables", [](MapLessons& map) { map.OpenWithAlbum(); }},
    {"FTUE_ExplainMissions",
     [](MapLessons& map) {
       map.OpenWithAlbum();
       Lookups::Configuration()->core.globalConfig.emplace().separateMissionsLevelStart = 12;
       Lookups::Settings().SeparatedCollectablesFTUE.SetValue(true);
     }},
    {"FTUE_ExplainRecycle", [](MapLessons& map) { map.OpenWithAlbum(); },
     [](MapLessons& map, const char*) { map.OpenAlbumWithSpares(); }},
    {"FTUE_BattlePass", [](MapLessons& map) { map.OpenWithPass(); }},
    {"FTUE_LuckyWheel", [](MapLessons& map) { map.OpenWithWheel(); },
     [](MapLessons& map, const char*) { map.ShowWheel(); }},
};

struct EachMapLesson : MapLessons, testing::WithParamInterface<MapLesson> {
  void SetUp() override { GetParam().Open(*this); }
  // What it shows from then on comes so many seconds late.
  void Begin(double late = 0) {
    Forget(GetParam().Name);
    World.System<AddressSystem>().Delay = 0;
    GetParam().Start(*this, GetParam().Name);
    ASSERT_TRUE(FTUEManager::Running());
    ASSERT_EQ(FTUEManager::Running()->Name(), GetParam().Name);
    World.System<AddressSystem>().Delay = late;
  }
  // Taps what the lesson wants. While it leaves him alone, the player closes what is open or plays on.
  // Whether it came as far as to that tap; it isn't made then.
  bool FollowTo(int tap) {
    FTUEManager& lessons = FTUEManager::Instance();
    for (int frame = 0, alone = 0, taps = 0; frame < 60 * 120 && FTUEManager::Running(); ++frame) {
      Step(1);
      if (const Handle<SceneObject> wanted = lessons.AwaitedTap()) {
        if (taps++ == tap) return true;
        Tap(*wanted);
      } else if (lessons.IsGameBlocked() || ++alone % 60 != 0) {
        continue;
      } else if (PopupManager::Instance().GetCurrentPopup()) {
        PressKey(World, "Back");
      } else {
        Tap(Container<PlayContainer>().PlayButton().Object());
      }
    }
    return false;
  }
  void ClosePopups() {
    while (PopupManager::Instance().GetCurrentPopup()) {
      PopupManager::Instance().HideLastPopup();
      Wait(0.5);
    }
  }
};

std::string NameOfLesson(const testing::TestParamInfo<MapLesson>& lesson) { return lesson.param.Name; }

}  // namespace

INSTANTIATE_TEST_SUITE_P(Map, EachMapLesson, testing::ValuesIn(mapLessons), NameOfLesson);

// Also a moment after each tap, when the lesson waits for what the tap has opened.
TEST_P(EachMapLesson, RunsToItsEndAndGivesTheMapBackWhereverItBreaksOff) {
  bool isThere = true;
  for (int tap = 0; isThere; ++tap) {
    SCOPED_TRACE(fmt::format("tap {}", tap));
    for (const bool goesOn : {false, true}) {
      Begin(6);
      isThere = FollowTo(tap);
      EXPECT_TRUE(isThere || tap > 0) << "shows nothing";
      if (!isThere) break;
      if (goesOn) {
        Tap(*FTUEManager::Instance().AwaitedTap());
        Wait(0.3);
        if (!FTUEManager::Running()) {  // it was the last one
          isThere = false;
          break;
        }
      }
      FTUEManager::Instance().AbortCurrentFTUE();
      ClosePopups();
      ExpectFreeMap();
    }
    ASSERT_LT(tap, 20);
  }
  EXPECT_FALSE(FTUEManager::Running()) << "has no end";
  EXPECT_TRUE(WasPlayed(GetParam().Name));
}

TEST_P(EachMapLesson, EndsWhenNoPopupStaysOpen) {
  Begin();
  for (int frame = 0; frame < 60 * 120 && FTUEManager::Running(); ++frame) {
    if (PopupManager::Instance().GetCurrentPopup()) PopupManager::Instance().HideLastPopup();
    Step(1);
    if (const Handle<SceneObject> wanted = FTUEManager::Instance().AwaitedTap()) Tap(*wanted);
    if (!FTUEManager::Instance().IsGameBlocked() && frame % 60 == 0)
      TapAnyway(Container<PlayContainer>().PlayButton().Object());
  }
  ClosePopups();
  ExpectFreeMap();
}

TEST(MapLessons, AllAreInTheTable) {
  MenuScene map;
  map.Open(1);
  std::set<std::string> known;
  for (const MapLesson& lesson : mapLessons) known.emplace(lesson.Name);
  for (const auto* lesson : MapsPage::Instance()->Object().AllBelow<MenuFTUEBehaviour>(true)) {
    const bool isOfBoard = lesson->Name().starts_with("FTUE_BoardGame");  // tested there
    EXPECT_TRUE(isOfBoard || known.contains(lesson->Name())) << lesson->Name();
  }
}
