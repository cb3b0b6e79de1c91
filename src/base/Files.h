#pragma once

#include <expected>
#include <filesystem>
#include <string>
#include <string_view>

#include "base/Json.h"

namespace Quorvel::Files {

// The whole content, or why it could not be read.
std::expected<std::string, std::string> Read(const std::filesystem::path& path);

// A document that people write, so comments are allowed. The error names the file and the place in it.
std::expected<Json, std::string> ReadJson(const std::filesystem::path& path);

// Part of the error text when there is no room left: the player can do something about that.
inline constexpr std::string_view DiskFull = "Disk full";

// Other users of the device may read what Write writes, unless it holds tokens, identifiers or the like.
enum class Readers { Everyone, Owner };
// Waiting for the disk takes milliseconds. What can be had again needn't: a power cut may leave it empty.
enum class Flush { Now, Later };

// Writes beside the old file, flushes to the disk, then renames: after a crash the file is either the old or
// the new one, never half of it; behind a Flush::Now it is the new one. Makes missing folders. The error text
// says what failed.
[[nodiscard]] std::expected<void, std::string> Write(const std::filesystem::path& path,
                                                     std::string_view content,
                                                     Readers readers = Readers::Everyone,
                                                     Flush flush = Flush::Now);

// Moves a damaged file out of the way under a free name ("data.json.damaged-2"), so that it is never
// overwritten.
std::filesystem::path KeepDamaged(const std::filesystem::path& path);

// Where the program keeps what must outlive it: saves, settings, logs. Set once at the start; the working
// folder before that.
std::filesystem::path PersistentFolder();
void SetPersistentFolder(std::filesystem::path folder);

}  // namespace Quorvel::Files
