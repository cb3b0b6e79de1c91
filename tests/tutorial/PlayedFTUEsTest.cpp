#include "tests/kit/game/TestPlayer.h"
#include "tutorial/PlayedFTUEs.h"

using namespace Quorvel;

TEST(PlayedFTUEs, NobodyWaitsForALessonThatTheProgramLacks) {
  TestPlayer player;
  EXPECT_TRUE(WasFTUEHad(player.Progress(), "FTUE_OfAnotherVersion"));
  EXPECT_FALSE(WasFTUEHad(player.Progress(), "FTUE_LevelOne"));
  player.Progress().SetPlayedFTUEs({"FTUE_LevelOne"});
  EXPECT_TRUE(WasFTUEHad(player.Progress(), "FTUE_LevelOne"));
}
