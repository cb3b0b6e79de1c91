#include <gtest/gtest.h>
#include <unistd.h>

#include "base/Files.h"
#include "core/AESUtility.h"
#include "core/Logger.h"
#include "player/EncryptedJsonFileStorage.h"
#include "player/PlayerData.h"
#include "player/UserConsumables.h"
#include "player/UserProgress.h"
#include "tests/kit/Complaints.h"

using namespace Quorvel;
using EncryptedJsonFileStorage::LoadResult;

namespace {

namespace Storage = EncryptedJsonFileStorage;

class SaveTest : public testing::Test {
 protected:
  SaveTest() {
    Logger::Start();
    Files::SetPersistentFolder(Folder);
    MakeFolder();
    AESUtility::SetKeys(EncryptionKeys::Create()).value();
  }
  ~SaveTest() override {
    std::filesystem::remove_all(Folder);
    Files::SetPersistentFolder(".");
  }
  void MakeFolder() const {
    std::filesystem::remove_all(Folder);
    std::filesystem::create_directories(Folder);
  }
  static std::string Content() { return *Files::Read(Storage::FilePath()); }
  std::ptrdiff_t CountDamaged() const {
    return std::ranges::count_if(std::filesystem::directory_iterator(Folder), [](const auto& entry) {
      return entry.path().filename().string().contains("damaged");
    });
  }
  static void SaveLevels(std::initializer_list<int> levels) {
    PlayerData player;
    for (const int level : levels) {
      player.Progress().SetOldLevelIndex(level);
      ASSERT_TRUE(Storage::Save(player));
    }
  }
  static int LoadLevel(LoadResult expected) {
    PlayerData player;
    EXPECT_EQ(Storage::Load(player), expected);
    return player.Progress().StoredLevelIndex();
  }

  const std::filesystem::path Folder =
      std::filesystem::temp_directory_path() / fmt::format("save-test-{}", ::getpid());
};

TEST_F(SaveTest, RestoresAllTreesAndWhatNobodyKnows) {
  Json state;
  state.Set("levelIndex", 12);
  state.Set("mustBeWithinLevel", true);
  state.Set("goods").Set("Gold", 250);
  state.Set("tournaments").Set("scores", Json::MakeList());
  state.Set("ofTheNextVersion").Set("a", 1);
  PlayerData first;
  first.SetFromLocalJson(state);
  ASSERT_TRUE(Storage::Save(first));

  PlayerData second;
  EXPECT_EQ(Storage::Load(second), LoadResult::Loaded);
  EXPECT_EQ(second.Progress().StoredLevelIndex(), 12);
  EXPECT_EQ(second.Consumables().CountOf(GoodTypes::Gold), 250);
  EXPECT_EQ(second.ToLocalJson().Write(), first.ToLocalJson().Write());
  EXPECT_EQ(second.ToLocalJson()["ofTheNextVersion"]["a"].Int(), 1);
  EXPECT_EQ(second.ToSyncedJson().Find("mustBeWithinLevel"), nullptr);
}

TEST_F(SaveTest, FallsBackToTheStateBeforeAndKeepsTheDamagedFile) {
  struct Damage {
    std::string_view Name;
    std::string (*Do)(std::string);
  };
  const Damage damages[] = {
      {"emptied", [](std::string) { return std::string(); }},
      {"cut", [](std::string text) { return text.substr(0, text.size() / 2); }},
      {"scrambled",
       [](std::string text) {
         text[text.size() / 2] = text[text.size() / 2] == 'x' ? 'y' : 'x';
         return text;
       }},
      {"zeros", [](std::string text) { return std::string(text.size(), '\0'); }},
      {"another document", [](std::string) { return std::string(R"({"Content":"e30="})"); }},
      {"no object", [](std::string) { return *SaveFile::Pack(Json::MakeList()); }},
  };
  for (const Damage& damage : damages) {
    SCOPED_TRACE(damage.Name);
    Complaints complaints;
    MakeFolder();
    SaveLevels({100, 101});
    const std::string damaged = damage.Do(Content());
    ASSERT_TRUE(Files::Write(Storage::FilePath(), damaged));
    EXPECT_EQ(LoadLevel(LoadResult::Restored), 100);
    EXPECT_NE(complaints.Take(), "");
    EXPECT_EQ(*Files::Read(Storage::FilePath().string() + ".damaged-1"), damaged);
    SaveLevels({110, 111});
    EXPECT_EQ(LoadLevel(LoadResult::Loaded), 111);
    EXPECT_EQ(CountDamaged(), 1);
  }
}

TEST_F(SaveTest, StartsAnewOnlyWithoutAnyUsableFile) {
  EXPECT_EQ(LoadLevel(LoadResult::Nothing), 0);
  SaveLevels({3, 4});
  std::filesystem::remove(Storage::FilePath());
  Complaints complaints;
  EXPECT_EQ(LoadLevel(LoadResult::Restored), 3);
  ASSERT_TRUE(Files::Write(Storage::FilePath(), "?"));
  ASSERT_TRUE(Files::Write(SaveFile::PreviousOf(Storage::FilePath()), "?"));
  EXPECT_EQ(LoadLevel(LoadResult::Lost), 0);
  EXPECT_EQ(CountDamaged(), 2);
  EXPECT_NE(complaints.Take(), "");
}

TEST_F(SaveTest, KeepsTheOldFileWhenTheDiskIsFull) {
  SaveLevels({7, 8});
  // The new file is written under this name first; /dev/full takes no byte.
  std::filesystem::create_symlink("/dev/full", Storage::FilePath().string() + ".new");
  PlayerData player;
  player.Progress().SetOldLevelIndex(9);
  const auto write = Storage::SaveLater(player);
  EXPECT_FALSE(write->Wait());
  EXPECT_TRUE(write->Error().contains(Files::DiskFull)) << write->Error();
  EXPECT_EQ(LoadLevel(LoadResult::Loaded), 8);
}

TEST_F(SaveTest, SavesNoStateThatIsOnlyHalfLoaded) {
  SaveLevels({7});
  PlayerData player;
  const auto ear =
      player.Progress().Changed.Subscribe([&](Setting<>&) { EXPECT_FALSE(Storage::Save(player)); });
  EXPECT_EQ(Storage::Load(player), LoadResult::Loaded);
}

TEST_F(SaveTest, RestoresCheckpointsAndRefusesPathsAsTheirNames) {
  PlayerData player;
  player.Progress().SetOldLevelIndex(5);
  ASSERT_TRUE(Storage::CreateCheckpoint(player, "0a1-b_C"));
  EXPECT_TRUE(std::filesystem::exists(Folder / "data_0a1-b_C.json"));
  EXPECT_FALSE(std::filesystem::exists(Storage::FilePath()));
  player.Progress().SetOldLevelIndex(6);
  Complaints complaints;
  for (const std::string_view id : {"", "../x", "a/b", "missing"}) {
    EXPECT_FALSE(Storage::LoadCheckpoint(player, id));
    EXPECT_EQ(player.Progress().StoredLevelIndex(), 6);
    EXPECT_NE(complaints.Take(), "");
  }
  EXPECT_FALSE(Storage::CreateCheckpoint(player, "../x"));
  EXPECT_NE(complaints.Take(), "");
  EXPECT_TRUE(Storage::LoadCheckpoint(player, "0a1-b_C"));
  EXPECT_EQ(player.Progress().StoredLevelIndex(), 5);

  ASSERT_TRUE(Storage::Save(player));
  Storage::Clear();
  EXPECT_EQ(LoadLevel(LoadResult::Nothing), 0);
  EXPECT_TRUE(Storage::LoadCheckpoint(player, "0a1-b_C"));
}

}  // namespace
