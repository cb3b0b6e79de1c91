#include "tests/level/HastyPlayer.h"

using namespace Quorvel;
using namespace Quorvel::Testing;

// Five games each, in five tests that run side by side.
struct RandomPlayOnScreen : testing::TestWithParam<int> {};
INSTANTIATE_TEST_SUITE_P(From, RandomPlayOnScreen, testing::Range(1, 26, 5));

TEST_P(RandomPlayOnScreen, EveryCardEndsWhereTheRulesHaveIt) {
  LevelOnScreen level;
  for (int seed = GetParam(); seed < GetParam() + 5; ++seed) {
    HastyPlayer player(level);
    ASSERT_EQ(player.Play(static_cast<std::uint64_t>(seed)), "") << "seed " << seed << ":" << player.Story;
  }
}
