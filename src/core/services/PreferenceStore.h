#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "core/services/Service.h"

namespace Quorvel {

// Texts under keys that outlive the program. They reach the disk with Save, and at the latest when the
// program ends in order.
class IPreferenceStore {
 public:
  virtual ~IPreferenceStore() = default;
  virtual std::optional<std::string> GetString(std::string_view key) const = 0;
  virtual void SetString(std::string_view key, std::string_view value) = 0;
  virtual void DeleteKey(std::string_view key) = 0;
  virtual void DeleteAll() = 0;
  virtual void Save() = 0;
  bool HasKey(std::string_view key) const { return GetString(key).has_value(); }
};

}  // namespace Quorvel
