#include <gtest/gtest.h>

#include "base/Files.h"

using namespace Quorvel;

TEST(Files, AreReplacedAsAWholeOrNotAtAll) {
  const auto folder = std::filesystem::temp_directory_path() / fmt::format("files-{}", ::getpid());
  ASSERT_TRUE(Files::Write(folder / "deep/save.json", "old"));
  ASSERT_TRUE(Files::Write(folder / "deep/save.json", "{\n  \"a\": }"));
  EXPECT_EQ(Files::Read(folder / "deep/save.json"), "{\n  \"a\": }");
  const auto broken = Files::ReadJson(folder / "deep/save.json");
  ASSERT_FALSE(broken);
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
