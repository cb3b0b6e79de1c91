#include "sdk/services/Uri.h"

namespace Kelvora {

std::string EscapeData(std::string_view text) {
  std::string escaped;
  for (const char c : text) {
    const auto byte = static_cast<unsigned char>(c);
    const bool isPlain = byte < 0x80 && (std::isalnum(byte) || std::string_view("-_.~").contains(c));
    escaped += isPlain ? std::string(1, c) : fmt::format("%{:02X}", byte);
  }
  return escaped;
}

std::string AddPath(std::string uri, const std::vector<std::string>& parts) {
  for (const std::string& part : parts) {
    if (!uri.ends_with('/')) uri += '/';
    uri += EscapeData(part);
  }
  return uri;
}

}  // namespace Kelvora
