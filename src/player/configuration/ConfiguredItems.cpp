#include "player/configuration/ConfiguredItems.h"

#include "core/Logger.h"

namespace Quorvel {

bool ReadConfiguredItem(const ValueType& type, void* item, const Json& entry) {
  Reading reading({.FromServer = true, .NullIsLeftOut = true});
  if (!entry.IsObject()) {
    reading.Refuse("expected an item");
  } else {
    ReadValue(type, item, entry, reading);
  }
  if (reading.Problems.empty()) return true;
  const ClassInfo* info = Types::FindClass(*type.Cpp);
  Logger::Log(LogCode::ConfigurationLoadError, reading.Problems.front(),
              fmt::format("{} \"{}\"", info ? info->Name : "", entry["id"].Text()));
  return false;
}

}  // namespace Quorvel
