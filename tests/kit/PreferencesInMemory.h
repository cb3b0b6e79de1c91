#pragma once

#include <map>

#include "core/services/PreferenceStore.h"

namespace Quorvel {

struct PreferencesInMemory : IPreferenceStore {
  std::map<std::string, std::string, std::less<>> Values, Saved;
  std::optional<std::string> GetString(std::string_view key) const override {
    const auto place = Values.find(key);
    return place == Values.end() ? std::nullopt : std::optional(place->second);
  }
  void SetString(std::string_view key, std::string_view value) override { Values[std::string(key)] = value; }
  void DeleteKey(std::string_view key) override { Values.erase(std::string(key)); }
  void DeleteAll() override { Values.clear(); }
  void Save() override { Saved = Values; }
  Service<IPreferenceStore> Provided{*this};
};

}  // namespace Quorvel
