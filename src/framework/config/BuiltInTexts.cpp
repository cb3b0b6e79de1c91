#include "framework/config/BuiltInTexts.h"

#include "base/Files.h"
#include "base/Log.h"
#include "core/AESUtility.h"

namespace Quorvel {

BuiltInTexts::BuiltInTexts(std::filesystem::path packedFolder) : folder_(std::move(packedFolder)) {
  const auto keys = EncryptionKeys::Load(folder_ / "keys.json");
  const auto set = keys ? AESUtility::SetKeys(*keys) : std::unexpected(keys.error());
  if (!set) Log::Error("save files and built-in documents can't be read: {}", set.error());
}

std::optional<std::string> BuiltInTexts::LoadText(std::string_view path) {
  const std::filesystem::path file = folder_ / fmt::format("{}.json", path);
  std::error_code ignored;
  if (!std::filesystem::exists(file, ignored)) return std::nullopt;
  const auto text = Files::Read(file);
  if (!text) Log::Error("{}", text.error());
  return text ? std::optional(*text) : std::nullopt;
}

}  // namespace Quorvel
