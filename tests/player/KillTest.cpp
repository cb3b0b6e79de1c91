#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include "analytics/records/GameRecords.h"
#include "base/Files.h"
#include "base/Random.h"
#include "core/AESUtility.h"
#include "engine/Engine.h"
#include "framework/config/DevicePreferences.h"
#include "model/results/LevelEndgame.h"
#include "player/UserConsumables.h"
#include "player/UserDataBehaviour.h"
#include "player/UserProgress.h"

using namespace Quorvel;
using EncryptedJsonFileStorage::LoadResult;

namespace {

// Always the same, so that another process reads what the first one wrote.
void UseFolder(const std::filesystem::path& folder) {
  Files::SetPersistentFolder(folder);
  AESUtility::SetKeys({std::string(43, 'A') + "=", std::string(22, 'A') + "=="}).value();
}

// The game as it is played, only faster: in each frame a level is won and paid, and the data is saved by its
// own rules. Whenever the player looks away, all of it must be on the disk, and the pipe tells how much.
[[noreturn]] void PlayUntilKilled(int output) {
  Engine world;
  world.System<Device>().SetFolders(Files::PersistentFolder(), Files::PersistentFolder() / "cache");
  const DevicePreferences preferences(world.System<Device>());
  auto& player = world.CreateObject("userData").Add<UserDataBehaviour>();
  player.StartRoutine(player.Start());
  while (!player.IsInitialized()) world.Step(0.1);
  if (player.LoadedFrom() == LoadResult::Restored || player.LoadedFrom() == LoadResult::Lost) ::_exit(1);
  for (int frame = 0;; ++frame) {
    LevelEndgame won;
    won.ChestStars = 3;
    player.Progress().HandleLevelResult(won);
    player.Consumables().UpdateVirtualGoods(std::make_shared<AnalyticsItemReceivedData>(),
                                            {{GoodTypes::Gold, 10}});
    world.Step(0.1);
    if (frame % 4 != 0) continue;
    world.ReportFocus(false);
    const int level = player.Progress().LevelIndex();
    if (::write(output, &level, sizeof level) != sizeof level) ::_exit(1);
    world.ReportFocus(true);
  }
}

// Ends such a process by force, in every other round perhaps before it has begun to play. Runs in a process
// of its own, started below: one that never wrote has no threads and may fork.
TEST(PlayUntilKilled, DISABLED_Rounds) {
  const char* folder = ::getenv("SAVE_FOLDER");
  if (!folder) GTEST_SKIP() << "needs a folder";
  UseFolder(folder);
  Random random(5);
  int reported = 0;
  for (int round = 0; round < 300; ++round) {
    int pipe[2];
    ASSERT_EQ(::pipe(pipe), 0);
    const pid_t child = ::fork();
    if (child == 0) PlayUntilKilled(pipe[1]);
    ::close(pipe[1]);
    if (round % 2 == 0) {
      ASSERT_EQ(::read(pipe[0], &reported, sizeof reported), static_cast<ssize_t>(sizeof reported));
    }
    ::usleep(static_cast<useconds_t>(random.Next(0, 10'000)));
    ::kill(child, SIGKILL);
    int status = 0;
    ::waitpid(child, &status, 0);
    ASSERT_TRUE(WIFSIGNALED(status)) << "round " << round << ": it ended by itself";
    for (int level = 0; ::read(pipe[0], &level, sizeof level) == sizeof level;) reported = level;
    ::close(pipe[0]);
    const auto content = Files::Read(EncryptedJsonFileStorage::FilePath());
    ASSERT_TRUE(content) << content.error();
    const auto state = SaveFile::Unpack(*content);
    ASSERT_TRUE(state) << "round " << round << ": " << state.error();
    const std::int64_t level = (*state)["levelIndex"].Int();
    ASSERT_GE(level, reported);
    ASSERT_EQ((*state)["stars"].Int(), level * 3) << "half of a win";
    ASSERT_EQ((*state)["goods"]["Gold"].Int(), level * 10) << "a win without its gold";
  }
}

TEST(Kill, LosesNothing) {
  const auto folder = std::filesystem::temp_directory_path() / fmt::format("kill-test-{}", ::getpid());
  const pid_t child = ::fork();
  if (child == 0) {
    ::setenv("SAVE_FOLDER", folder.c_str(), 1);
    ::execl("/proc/self/exe", "test", "--gtest_also_run_disabled_tests", "--gtest_brief=1",
            "--gtest_filter=PlayUntilKilled.DISABLED_Rounds", nullptr);
    ::_exit(1);
  }
  int status = 0;
  ::waitpid(child, &status, 0);
  EXPECT_EQ(status, 0);
  UseFolder(folder);
  PlayerData player;
  EXPECT_EQ(EncryptedJsonFileStorage::Load(player), LoadResult::Loaded);
  EXPECT_GE(player.Progress().StoredLevelIndex(), 150);
  std::filesystem::remove_all(folder);
  Files::SetPersistentFolder(".");
}

}  // namespace
