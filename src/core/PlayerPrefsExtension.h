#pragma once

#include <filesystem>
#include <string>

#include "base/OrderedMap.h"

namespace Quorvel {

using Preferences = OrderedMap<std::string, std::string>;

// Whole maps to and from the preference store, and a mirror of what was written in "backup.json". A start of
// the game without a saved level takes the store's content from there.
namespace PlayerPrefsExtension {

// Keys that the store lacks keep their value.
void LoadFromPrefs(Preferences& dict);
void SaveToPrefs(const Preferences& dict);

// Flushes the store: after every change that was paid for.
void Save();
// Also mirrors the pairs, from the second level on. A key once mirrored stays in the file.
void Save(const Preferences& dict);
bool IsSavingBackup();  // a Save inside another one does nothing

std::filesystem::path BackupPath();
bool HasBackup();
// False when there is no usable backup; it is logged why.
bool LoadBackUpFromDisk();
// Puts the backup into the store. False when there is none or anything failed.
bool LoadBackupIntoPrefs();

}  // namespace PlayerPrefsExtension
}  // namespace Quorvel
