/*
 * Checks writing, reading and setting aside files in a temporary folder. The fsync defined here
 * takes the place of the system's for the code under test: it flushes plain files as usual, but
 * for a folder it notes what the folder holds and fails. The last test compares that note with
 * what it wrote.
 */
#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include "base/Files.h"

using namespace Quorvel;

namespace {

// The folder that was flushed last, and what it has left of "save.json" if the power goes now.
int flushedFolder = -1;
std::string left;

}  // namespace

// Stands before the system's own, and refuses folders, as some disks do.
extern "C" int fsync(int file) {
  struct stat kind{};
  // The raw system call is needed because a call to fsync would end up here again.
  if (::fstat(file, &kind) != 0 || !S_ISDIR(kind.st_mode))
    return static_cast<int>(::syscall(SYS_fsync, file));
  flushedFolder = file;
  // Going through the descriptor shows whether the new file already had its final name when its
  // folder was flushed.
  left = Files::Read(fmt::format("/proc/self/fd/{}/save.json", file)).value_or("");
  errno = EINVAL;
  return -1;
}

TEST(Files, AreReplacedAsAWholeOrNotAtAll) {
  const auto folder = std::filesystem::temp_directory_path() / fmt::format("files-{}", ::getpid());
  ASSERT_TRUE(Files::Write(folder / "deep/save.json", "old"));
  ASSERT_TRUE(Files::Write(folder / "deep/save.json", "{\n  \"a\": }"));
  EXPECT_EQ(Files::Read(folder / "deep/save.json"), "{\n  \"a\": }");
  const auto broken = Files::ReadJson(folder / "deep/save.json");
  ASSERT_FALSE(broken);
  // Two spaces, the three characters of the key, a colon and a space come before the brace, which
  // makes it column 8.
  EXPECT_TRUE(broken.error().starts_with((folder / "deep/save.json").string() + ": line 2, column 8: "))
      << broken.error();

  const auto refused = Files::Write(folder / "deep", "a folder stands in the way");
  ASSERT_FALSE(refused);
  EXPECT_TRUE(refused.error().starts_with("cannot replace")) << refused.error();
  EXPECT_FALSE(std::filesystem::exists(folder / "deep.new"));

  EXPECT_EQ(Files::KeepDamaged(folder / "deep/save.json"), folder / "deep/save.json.damaged-1");
  ASSERT_TRUE(Files::Write(folder / "deep/save.json", "new"));
  EXPECT_EQ(Files::KeepDamaged(folder / "deep/save.json"), folder / "deep/save.json.damaged-2");

  ASSERT_TRUE(Files::Write(folder / "token", "secret", Files::Readers::Owner));
  EXPECT_EQ(std::filesystem::status(folder / "token").permissions(), std::filesystem::perms(0600));
  std::filesystem::remove_all(folder);
}

TEST(Files, OutliveAPowerCutOnceTheyAreWritten) {
  const auto home = std::filesystem::current_path();
  const auto folder = std::filesystem::temp_directory_path() / fmt::format("saves-{}", ::getpid());
  std::filesystem::create_directories(folder);
  std::filesystem::current_path(folder);
  // The bare name has no folder part, so the folder to flush has to be the current one.
  for (const std::filesystem::path& file : {folder / "save.json", std::filesystem::path("save.json")}) {
    EXPECT_TRUE(Files::Write(file, file.string()));
    EXPECT_EQ(left, file);
    EXPECT_EQ(::fcntl(flushedFolder, F_GETFD), -1) << "nobody has closed it";
  }
  std::filesystem::current_path(home);
  std::filesystem::remove_all(folder);
}
