#include <gtest/gtest.h>

#include "base/Base64.h"
#include "base/Files.h"
#include "base/Gzip.h"
#include "core/Logger.h"
#include "presentation/levels/RuntimeLevelsFile.h"
#include "tests/kit/Complaints.h"

using namespace Quorvel;

namespace {

// A level with one card; `mark` tells two of the same name apart, a frozen card has to be taught.
std::string Level(std::string_view name, std::string_view mark = "", bool hasIce = false) {
  return fmt::format(
      R"({{"Name":"{}","Id":"{}","Board":{{"Cards":[{{"$type":"Quorvel.Solitaire.Model.Internal.UnassignedCardDefinition, )"
      R"(Quorvel.Solitaire.Model","View":{{}}{}}}]}}}})",
      name, mark, hasIce ? R"(,"IceStrength":1)" : "");
}

struct LevelsFileTest : testing::Test {
  LevelsFileTest() {
    Logger::Start();
    Files::SetPersistentFolder(Folder);
  }
  ~LevelsFileTest() override {
    Files::SetPersistentFolder("");
    std::filesystem::remove_all(Folder);
  }
  std::filesystem::path Write(const Json::List& levels, std::string_view file = "levels.txt") {
    return WriteText(Base64::Encode(Gzip::Compress(Json(levels).Write())), file);
  }
  std::filesystem::path WriteText(const std::string& text, std::string_view file = "levels.txt") {
    EXPECT_TRUE(Files::Write(Folder / "shipped" / file, text));
    return Folder / "shipped" / file;
  }
  static void Wait(const RuntimeLevelsFile& levels) {
    while (levels.IsConverting()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  static std::string IdOf(RuntimeLevelsFile& levels, int position) {
    const auto level = levels.GetLevel(position);
    return level ? level->Id : "none";
  }

  std::filesystem::path Folder = std::filesystem::temp_directory_path() /
                                 fmt::format("levels-{}-{}", getpid(), static_cast<void*>(this));
  Complaints Heard;
};

}  // namespace

TEST_F(LevelsFileTest, SplitsIntoOneFileForEachLevelAndReadsByPosition) {
  std::string reed = Level("reed", "2");
  reed.replace(reed.find("Name"), 4, "name");
  RuntimeLevelsFile levels(Write({Level("pond", "1"), reed, Level("pond", "1")}));
  Wait(levels);
  EXPECT_TRUE(levels.Loaded());
  EXPECT_EQ(levels.Count(), 3);
  EXPECT_EQ(IdOf(levels, 0) + IdOf(levels, 1) + IdOf(levels, 2), "121");
  EXPECT_FALSE(levels.PeekLvl(3));
  EXPECT_TRUE(std::filesystem::exists(Folder / "Levels" / "pond.lvl"));
  EXPECT_FALSE(std::filesystem::exists(Folder / "levels.tmp"));
}

TEST_F(LevelsFileTest, TheNextStartReadsTheIndexAndALostLevelComesBack) {
  const auto file = Write({Level("pond", "1"), Level("reed", "2")});
  {
    RuntimeLevelsFile first(file);
    Wait(first);
  }
  std::filesystem::remove(Folder / "Levels" / "reed.lvl");
  RuntimeLevelsFile levels(file);
  Wait(levels);
  EXPECT_TRUE(levels.PeekLvl(1));  // nobody looked at the file
  EXPECT_EQ(IdOf(levels, 1), "none");
  EXPECT_NE(Heard.Take(), "");
  EXPECT_FALSE(levels.PeekLvl(1));
  EXPECT_EQ(IdOf(levels, 0), "1");
  for (int i = 0; i < 5; ++i) levels.Reload();  // whoever waits asks again and again
  Wait(levels);
  EXPECT_EQ(IdOf(levels, 1), "2");
}

// As on a full disk, and with a folder that can't be written.
TEST_F(LevelsFileTest, WithoutRoomOnTheDeviceLevelsStayInMemory) {
  const auto file = Write({Level("pond", "1"), Level("reed", "2")});
  Files::SetPersistentFolder(file);  // no folder at all
  RuntimeLevelsFile levels(file);
  Wait(levels);
  EXPECT_NE(Heard.Take(), "");
  EXPECT_EQ(IdOf(levels, 0) + IdOf(levels, 1), "12");
  levels.Reload();
  Wait(levels);
  EXPECT_EQ(IdOf(levels, 1), "2");
}

// The fall-back file has other levels of the same names.
TEST_F(LevelsFileTest, TwoFilesDontServeEachOthersLevels) {
  const auto current = Write({Level("pond", "new")}), fallback = Write({Level("pond", "old")}, "default.txt");
  for (const auto& [file, id] : {std::pair(current, "new"), {fallback, "old"}, {current, "new"}}) {
    RuntimeLevelsFile levels(file);
    Wait(levels);
    EXPECT_EQ(IdOf(levels, 0), id);
  }
}

TEST_F(LevelsFileTest, OneBadLevelCostsOneLevel) {
  RuntimeLevelsFile levels(Write({Level("pond"), "{", Level("../../reed", "far")}));
  Wait(levels);
  EXPECT_NE(Heard.Take(), "");
  EXPECT_EQ(levels.Count(), 3);
  EXPECT_FALSE(levels.PeekLvl(1));
  EXPECT_EQ(IdOf(levels, 2), "far");
  EXPECT_FALSE(std::filesystem::exists(Folder.parent_path() / "reed.lvl"));
  for (const auto& file : std::filesystem::recursive_directory_iterator(Folder / "Levels"))
    EXPECT_TRUE(file.is_regular_file()) << file.path();
}

TEST_F(LevelsFileTest, RefusesWhatIsDamagedOrUnfoldsWithoutEnd) {
  const std::string whole = Gzip::Compress(Json(Json::List{Level("pond")}).Write());
  const std::pair<const char*, std::string> damaged[] = {
      {"empty", ""},
      {"no Base64", "<html>"},
      {"no gzip", Base64::Encode("levels")},
      {"cut", Base64::Encode(whole.substr(0, whole.size() - 9))},
      {"70 MB", Base64::Encode(Gzip::Compress(std::string(70 << 20, ' ')))},
  };
  for (const auto& [what, text] : damaged) {
    const auto file = WriteText(text);
    EXPECT_THROW(RuntimeLevelsFile levels(file), std::runtime_error) << what;
    EXPECT_FALSE(std::filesystem::exists(Folder / "levels.tmp")) << what;
  }
}

TEST_F(LevelsFileTest, LevelsThatAllAreForANewerProgramCountAsNone) {
  std::string newer = Level("pond");
  newer.replace(newer.find("Unassigned"), 10, "Dragon");
  const auto count = [](const Json::List& levels) {
    return RuntimeLevelsFile::CountIn(Base64::Encode(Gzip::Compress(Json(levels).Write())));
  };
  EXPECT_EQ(count({newer, newer}), 0);
  EXPECT_EQ(count({newer, Level("reed"), newer}), 3) << "each of the others costs one level";
}

TEST_F(LevelsFileTest, RandomLevelsHaveOnlyCardsThatWereTaught) {
  RuntimeLevelsFile levels(
      Write({Level("a"), Level("b"), Level("c"), Level("d", "", true), Level("e"), Level("f", "", true)}));
  Wait(levels);
  Random random(1);
  std::vector<int> before, after;
  levels.RandomByFeatures(3, before, random);
  EXPECT_EQ(before, (std::vector<int>{2, 4}));
  const int chosen = levels.RandomByFeatures(4, after, random);
  EXPECT_EQ(after, (std::vector<int>{2, 3, 4, 5}));
  EXPECT_TRUE(chosen >= 2 && chosen <= 5);
}
