#pragma once

#include <filesystem>
#include <map>
#include <optional>
#include <set>
#include <string>

namespace Kelvora {

// Texts by key that outlive the program, one file for each in a folder for each namespace. Every change is
// written at once. What can't be read or written is logged; the values in memory go on, and are written with
// the next change, when the disk may have room again.
class StorageDictionary {
 public:
  using Map = std::map<std::string, std::string, std::less<>>;

  StorageDictionary(const std::filesystem::path& root, const std::string& nspace);
  static bool Exists(const std::filesystem::path& root, const std::string& nspace);
  static void Delete(const std::filesystem::path& root, const std::string& nspace);

  std::optional<std::string> Get(std::string_view key) const;
  void Set(const std::string& key, std::string value);
  bool Remove(std::string_view key);
  void Clear();
  const Map& Entries() const;  // read from the disk with the first question

 private:
  void Load() const;
  void Save();

  std::filesystem::path folder_;
  mutable Map entries_;
  mutable bool isLoaded_ = false;
  std::set<std::string, std::less<>> unsaved_;
};

}  // namespace Kelvora
