/*
 * Moves pairs of keys and values between the caller's map, the preference store and a JSON backup
 * file. Saving sets the pairs in the store, flushes it, then merges them into the backup in memory
 * and rewrites the file; restoring goes the other way. The backup and the flag for a running save
 * are shared by the functions here without a lock, so calls must not overlap between threads.
 */
#include "core/PlayerPrefsExtension.h"

#include "base/Files.h"
#include "base/Log.h"
#include "base/Records.h"
#include "core/Assert.h"
#include "core/Logger.h"
#include "core/services/PlayerFacts.h"
#include "core/services/PreferenceStore.h"

namespace Quorvel {
namespace {

constexpr bool showDebug = false;  // tells the keys only: the values may be tokens or ids
bool isSavingBackup = false;
Preferences backup;  // what the file holds, as far as it was read

IPreferenceStore* Store() {
  IPreferenceStore* store = Service<IPreferenceStore>::Get();
  Assert::IsNotNull(store, "preference store");
  return store;
}

void LogFailure(std::string_view message, std::string_view reason) {
  Logger::Log(LogCode::BackupException, message,
              fmt::format("HasBackup: {}, Exception: {}",
                          Assertions::TextOf(PlayerPrefsExtension::HasBackup()), reason));
}

// Pairs join those of earlier runs. A damaged file is kept under another name.
void Mirror(const Preferences& dict) {
  const std::filesystem::path path = PlayerPrefsExtension::BackupPath();
  // An empty backup may mean that the file was not read yet. Reading it first keeps its pairs:
  // with a=1 and b=2 in the file, saving b=3 writes a=1 and b=3.
  if (backup.empty() && PlayerPrefsExtension::HasBackup() && !PlayerPrefsExtension::LoadBackUpFromDisk())
    Files::KeepDamaged(path);
  for (const auto& [key, value] : dict) backup[key] = value;
  // Only the owner may read the file, as values may be tokens. After a failed write the pairs stay
  // in memory and go out with the next one.
  if (const auto written = Files::Write(path, ToJson(backup).Write(), Files::Readers::Owner); !written)
    LogFailure("Failed to generate backup", written.error());
}

}  // namespace

void PlayerPrefsExtension::LoadFromPrefs(Preferences& dict) {
  const IPreferenceStore* store = Store();
  if (!store) return;
  // Only keys already in the map are looked up; one that the store lacks keeps the caller's value
  // as its default.
  for (auto& [key, value] : dict) {
    const auto stored = store->GetString(key);
    if (!stored) continue;
    value = *stored;
    if (showDebug) Log::Message("Loaded from PP: {}", key);
  }
}

void PlayerPrefsExtension::SaveToPrefs(const Preferences& dict) {
  IPreferenceStore* store = Store();
  if (!store) return;
  for (const auto& [key, value] : dict) {
    store->SetString(key, value);
    if (showDebug) Log::Message("Saved to PP: {}", key);
  }
  Save(dict);
}

void PlayerPrefsExtension::Save() { Save({}); }

void PlayerPrefsExtension::Save(const Preferences& dict) {
  IPreferenceStore* store = Store();
  // A call that comes in while a save is running returns here, so Mirror does not run inside
  // itself.
  if (isSavingBackup || !store) return;
  // Cleared on every way out: a flag left behind would make all later calls skip the flush.
  struct Saving {
    Saving() { isSavingBackup = true; }
    ~Saving() { isSavingBackup = false; }
  } saving;
  store->Save();
  const IPlayerFacts* player = Service<IPlayerFacts>::Get();
  // Without player facts, or at level index 0, the store is flushed but the backup file stays as
  // it is.
  if (player && player->LevelIndex() > 0 && !dict.empty()) Mirror(dict);
}

bool PlayerPrefsExtension::IsSavingBackup() { return isSavingBackup; }

std::filesystem::path PlayerPrefsExtension::BackupPath() { return Files::PersistentFolder() / "backup.json"; }

bool PlayerPrefsExtension::HasBackup() {
  std::error_code unreachable;
  return std::filesystem::is_regular_file(BackupPath(), unreachable);
}

bool PlayerPrefsExtension::LoadBackUpFromDisk() {
  if (!HasBackup()) return false;
  std::string problem;
  if (const auto json = Files::ReadJson(BackupPath()); !json) {
    problem = json.error();
  } else if (!json->IsObject()) {
    problem = "no object";
  } else {
    Reading reading;
    // Filled apart from the backup, which is replaced only once the whole file has been read
    // without a problem.
    Preferences read;
    FromJson(*json, read, reading);
    if (reading.Problems.empty()) {
      backup = std::move(read);
      return true;
    }
    problem = reading.Problems.front();
  }
  LogFailure("Failed to process backup", problem);
  return false;
}

bool PlayerPrefsExtension::LoadBackupIntoPrefs() {
  IPreferenceStore* store = Store();
  if (!store || !LoadBackUpFromDisk()) return false;
  return Guarded("restoring the preferences from their backup", [&] {
    // Written straight to the store, as SaveToPrefs would mirror the backup into itself. Keys that
    // the file lacks keep their stored values.
    for (const auto& [key, value] : backup) store->SetString(key, value);
    store->Save();
  });
}

}  // namespace Quorvel
