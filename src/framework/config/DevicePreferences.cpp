#include "framework/config/DevicePreferences.h"

#include "base/Log.h"

namespace Quorvel {

std::optional<std::string> DevicePreferences::GetString(std::string_view key) const {
  const std::string name(key);
  return device_.Prefs().Has(name) ? std::optional(device_.Prefs().Get(name)) : std::nullopt;
}
void DevicePreferences::SetString(std::string_view key, std::string_view value) {
  device_.Prefs().Set(std::string(key), std::string(value));
}
void DevicePreferences::DeleteKey(std::string_view key) { device_.Prefs().Remove(std::string(key)); }
void DevicePreferences::DeleteAll() { device_.Prefs().Clear(); }

void DevicePreferences::Save() {
  if (const auto done = device_.Prefs().Flush(); !done) Log::Error("preferences: {}", done.error());
}

}  // namespace Quorvel
