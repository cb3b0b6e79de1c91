#pragma once

#include <expected>
#include <filesystem>
#include <string>

#include "base/OrderedMap.h"

namespace Quorvel {

// Small texts that outlive the program, by key. Changes lie in memory until Flush.
class PreferenceFile {
 public:
  // Without a file nothing is kept. A damaged file is set aside and reported, and the store begins empty.
  explicit PreferenceFile(std::filesystem::path file = {});

  bool Has(const std::string& key) const { return values_.Contains(key); }
  std::string Get(const std::string& key, std::string fallback = {}) const;
  void Set(const std::string& key, std::string value);
  void Remove(const std::string& key);
  void Clear();

  // Replaces the file as a whole, when there is a change. The error says why it could not.
  std::expected<void, std::string> Flush();

 private:
  std::filesystem::path file_;
  OrderedMap<std::string, std::string> values_;
  bool hasChanged_ = false;
};

}  // namespace Quorvel
