/*
 * Tests the backup file that mirrors the player's preferences: how saves merge into it, how it is
 * loaded back, and how damaged files and failing flushes are handled. The fixture is itself the
 * preference store and the source of the player's level, so tests read and change both directly.
 * Each test starts with an empty folder of its own.
 */
#include <gtest/gtest.h>

#include "base/Files.h"
#include "base/Log.h"
#include "core/PlayerPrefsExtension.h"
#include "core/services/PlayerFacts.h"
#include "core/services/PreferenceStore.h"
#include "tests/kit/Complaints.h"

namespace Quorvel {
namespace {

struct PreferenceBackup : testing::Test, IPreferenceStore, IPlayerFacts {
  Complaints Heard;
  PreferenceBackup() {
    // The folder must be set first, since the removal below asks for the current one.
    Files::SetPersistentFolder(testing::TempDir() + "preferences");
    std::filesystem::remove_all(Files::PersistentFolder());
  }
  ~PreferenceBackup() override {
    // Removes before resetting; the other way round, the working directory would be wiped.
    std::filesystem::remove_all(Files::PersistentFolder());
    Files::SetPersistentFolder(".");
  }
  std::optional<std::string> GetString(std::string_view key) const override {
    const std::string* value = Content.Find(std::string(key));
    return value ? std::optional(*value) : std::nullopt;
  }
  void SetString(std::string_view key, std::string_view value) override { Content[std::string(key)] = value; }
  void DeleteKey(std::string_view key) override { Content.Remove(std::string(key)); }
  void DeleteAll() override { Content.clear(); }
  void Save() override {
    // Counts before the hook runs, so a flush that throws is counted as well.
    ++Flushes;
    if (OnFlush) OnFlush();
  }
  int LevelIndex() const override { return Level; }

  static std::string File() { return Files::Read(PlayerPrefsExtension::BackupPath()).value_or("none"); }

  // Stands before the two services, so it exists before they are offered and is destroyed after
  // them.
  Preferences Content;
  int Flushes = 0, Level = 5;
  std::function<void()> OnFlush;
  Service<IPreferenceStore> Store{*this};
  Service<IPlayerFacts> Player{*this};
};

// The mirror lives as long as the process, so one test tells its whole story.
TEST_F(PreferenceBackup, JoinsWhatWasMirroredBefore) {
  ASSERT_TRUE(Files::Write(PlayerPrefsExtension::BackupPath(), R"({"a":"1","b":"2"})"));
  PlayerPrefsExtension::Save();
  // At level 0 the file is left alone, so b stays 2. The store is still flushed, which makes three
  // flushes for the three saves.
  Level = 0;
  PlayerPrefsExtension::Save({{"b", "9"}});
  EXPECT_EQ(File(), R"({"a":"1","b":"2"})");
  Level = 5;
  PlayerPrefsExtension::SaveToPrefs({{"b", "3"}});
  EXPECT_EQ(File(), R"({"a":"1","b":"3"})");
  EXPECT_EQ(Flushes, 3);

  Content.clear();
  EXPECT_TRUE(PlayerPrefsExtension::LoadBackupIntoPrefs());
  EXPECT_EQ(Content, (Preferences{{"a", "1"}, {"b", "3"}}));
  // Only the keys asked for are looked up: a is replaced, x keeps its default because the store
  // lacks it, and b is not added.
  Preferences wanted{{"a", "default"}, {"x", "default"}};
  PlayerPrefsExtension::LoadFromPrefs(wanted);
  EXPECT_EQ(wanted, (Preferences{{"a", "1"}, {"x", "default"}}));
}

TEST_F(PreferenceBackup, RefusesDamagedFiles) {
  EXPECT_FALSE(PlayerPrefsExtension::LoadBackupIntoPrefs());
  // A null document, broken JSON and a value that is not text are each refused with a complaint,
  // and nothing reaches the store.
  for (const char* text : {"null", "{", R"({"a":["b"]})"}) {
    ASSERT_TRUE(Files::Write(PlayerPrefsExtension::BackupPath(), text));
    EXPECT_FALSE(PlayerPrefsExtension::LoadBackupIntoPrefs()) << text;
    EXPECT_TRUE(Heard.Take().starts_with("[logCode:BackupException]"));
  }
  EXPECT_TRUE(Content.empty());
}

TEST_F(PreferenceBackup, FlushesAgainAfterAFlushThatFailed) {
  OnFlush = [] { PlayerPrefsExtension::Save(); };  // a save inside a save does nothing
  PlayerPrefsExtension::Save();
  EXPECT_EQ(Flushes, 1);
  OnFlush = [] { throw std::runtime_error("disk full"); };
  EXPECT_THROW(PlayerPrefsExtension::Save(), std::runtime_error);
  OnFlush = nullptr;
  // The exception must also end the state of being inside a save; otherwise this call would do
  // nothing and the count would stay at 2.
  PlayerPrefsExtension::Save();
  EXPECT_EQ(Flushes, 3);
}

}  // namespace
}  // namespace Quorvel
