#include "sdk/common/Storage.h"

#include "base/Base64.h"
#include "base/Files.h"
#include "sdk/common/Log.h"

namespace Kelvora {
namespace {

namespace fs = std::filesystem;
constexpr std::string_view versionFile = ".b64url";

const Logger& StorageLog() {
  static const Logger log("Kelvora.CommonSdk.Collections.FileSystemStorageDictionary");
  return log;
}

// No name can leave its folder: Base64 with "_" for "/".
std::string FileName(std::string_view text) {
  if (text.empty()) throw std::invalid_argument("An empty name would be the folder itself");
  std::string name = Quorvel::Base64::Encode(text);
  std::ranges::replace(name, '/', '_');
  return name;
}
std::optional<std::string> TextOf(std::string name) {
  std::ranges::replace(name, '_', '/');
  const auto text = Quorvel::Base64::Decode(name);
  return text ? std::optional<std::string>(*text) : std::nullopt;
}

}  // namespace

StorageDictionary::StorageDictionary(const fs::path& root, const std::string& nspace)
    : folder_(root / FileName(nspace)) {}

bool StorageDictionary::Exists(const fs::path& root, const std::string& nspace) {
  std::error_code error;
  return fs::exists(root / FileName(nspace), error);
}

void StorageDictionary::Delete(const fs::path& root, const std::string& nspace) {
  std::error_code error;
  fs::remove_all(root / FileName(nspace), error);
  if (error) StorageLog().Error("Could not delete FileStorageDictionary {}: {}", nspace, error.message());
}

void StorageDictionary::Load() const {
  if (std::exchange(isLoaded_, true)) return;
  std::error_code error;
  if (!fs::exists(folder_, error)) return;
  for (fs::directory_iterator file(folder_, error), end; !error && file != end; file.increment(error)) {
    const std::string name = file->path().filename().string();
    if (name.starts_with('.')) continue;  // the marker of the naming
    std::error_code ignored;
    if (name.ends_with(".new")) {  // the program was killed while it wrote; the old value stands
      fs::remove(file->path(), ignored);
      continue;
    }
    if (const auto key = TextOf(name)) {
      if (auto value = Quorvel::Files::Read(file->path())) {
        entries_[*key] = *std::move(value);
      } else {  // perhaps it can be read the next time
        StorageLog().Error("{}", value.error());
      }
      continue;
    }
    StorageLog().Error("Bad key in filesystem: {}", file->path().string());
    fs::remove(file->path(), ignored);
  }
  if (error) StorageLog().Error("Unable to read directory {}", folder_.string());
}

const StorageDictionary::Map& StorageDictionary::Entries() const {
  Load();
  return entries_;
}

std::optional<std::string> StorageDictionary::Get(std::string_view key) const {
  const auto found = Entries().find(key);
  return found == entries_.end() ? std::nullopt : std::optional(found->second);
}

void StorageDictionary::Set(const std::string& key, std::string value) {
  const fs::path file = folder_ / FileName(key);
  std::error_code error;
  if (Get(key) == value && !unsaved_.contains(key) && fs::exists(file, error)) return;
  entries_[key] = std::move(value);
  unsaved_.insert(key);
  Save();
}

void StorageDictionary::Save() {
  namespace Files = Quorvel::Files;
  const fs::path marker = folder_ / versionFile;
  std::error_code error;
  if (!fs::exists(marker, error))
    static_cast<void>(Files::Write(marker, "", Files::Readers::Owner, Files::Flush::Later));
  std::erase_if(unsaved_, [&](const std::string& key) {
    const auto written = Files::Write(folder_ / FileName(key), entries_[key], Files::Readers::Owner);
    if (!written) StorageLog().Error("{}", written.error());
    return written.has_value();
  });
}

bool StorageDictionary::Remove(std::string_view key) {
  const auto found = Entries().find(key);
  if (found == entries_.end()) return false;
  std::error_code error;
  fs::remove(folder_ / FileName(key), error);
  if (error) StorageLog().Error("{}", error.message());
  unsaved_.erase(found->first);
  entries_.erase(found);
  return true;
}

void StorageDictionary::Clear() {
  while (!Entries().empty()) Remove(std::string(entries_.begin()->first));
}

}  // namespace Kelvora
