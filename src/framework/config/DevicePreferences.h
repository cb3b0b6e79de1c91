#pragma once

#include "core/services/PreferenceStore.h"
#include "engine/platform/Device.h"

namespace Quorvel {

// The device's preferences as lower folders see them.
class DevicePreferences : public IPreferenceStore {
 public:
  explicit DevicePreferences(Device& device) : device_(device) {}
  std::optional<std::string> GetString(std::string_view key) const override;
  void SetString(std::string_view key, std::string_view value) override;
  void DeleteKey(std::string_view key) override;
  void DeleteAll() override;
  void Save() override;

 private:
  Device& device_;
  Service<IPreferenceStore> service_{*this};
};

}  // namespace Quorvel
