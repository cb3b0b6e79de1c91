#include <gtest/gtest.h>

#include <cstdlib>
#include <new>

#include "framework/config/BuiltInTexts.h"
#include "framework/config/GameConfiguration.h"
#include "tests/framework/config/Facts.h"

namespace {
thread_local std::int64_t allocations = 0;
}

// Counts what this program allocates.
void* operator new(std::size_t size) {
  ++allocations;
  if (void* memory = std::malloc(size > 0 ? size : 1)) return memory;
  throw std::bad_alloc();
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }

namespace Quorvel {
namespace {

TEST(FrameLookups, AllocateNothing) {
  const BuiltInTexts texts(GAME_PACKED_FOLDER);
  Facts player;
  GameConfiguration document(player);
  document.LoadBaseConfig();
  const GameConfigurationWrapper& config = *document.Configuration();
  const auto ask = [&] {
    ++player.FrameCount;
    config.CurrentConfig();
    config.GetCurrentGoldCosts();
    config.GetProgressMapGoldCostsForLevelIndex(40);
    config.GetCurrentReward();
    config.GetCurrentShop();
    config.GetCurrentStarChest();
    config.GetAdjustedGoldByMultiplier(2);
    config.GetBundleById("goldPack1");
    config.IsInTournament(false);
    config.IsInCrownRun();
    config.IsHardLevel();
    config.GetCurrentPathName();
    config.GetReleasedLevelsCount();
  };
  ask();
  const std::int64_t before = allocations;
  ask();
  EXPECT_EQ(allocations, before);
}

}  // namespace
}  // namespace Quorvel
