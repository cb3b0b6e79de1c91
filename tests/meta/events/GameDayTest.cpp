#include "base/Clock.h"
#include "meta/events/EventManager.h"
#include "meta/events/PlayApartSetting.h"
#include "meta/events/theme/ThemeSetting.h"
#include "meta/events/WinStreakSetting.h"
#include "player/UserSettings.h"
#include "tests/kit/GameRun.h"
#include "tests/meta/events/EventDays.h"

using namespace Quorvel;

// A winter Wednesday, on which most of the configured events run, in the whole game.
TEST(GameDay, BringsItsEventsBetweenTheLevels) {
  const auto start = std::chrono::steady_clock::now();
  Clock::Replace([start, morning = EventDays::At("2027-01-06 09:00:00")] {
    const auto passed = std::chrono::steady_clock::now() - start;
    return morning + std::chrono::duration_cast<std::chrono::milliseconds>(passed).count();
  });
  GameRun run;
  Lookups::Progress().SetOldLevelIndex(30);
  for (int i = 0; i < 6; ++i) Lookups::Settings().Segmentation.CountWonLevel();
  MapsPage::Instance()->GetContainer<MenuProgressMapUI>()->RebuildPath();
  run.Win();
  run.Win();
  run.Win();
  const WinStreakSetting& streak = *Lookups::Progress().WinStreak;
  EXPECT_EQ(streak.Id.Value(), "jugglerOn");
  EXPECT_EQ(streak.CurrentWinStreak.Value(), 2) << "it began after the first level";
  run.Look("events");
  run.Lose();
  EXPECT_EQ(streak.CurrentWinStreak.Value(), 0);
  EXPECT_TRUE(IsEventActive(*Lookups::Progress().PlayApart));
  EXPECT_TRUE(IsEventActive(*Lookups::Progress().Theme));
  Clock::Replace({});
}
