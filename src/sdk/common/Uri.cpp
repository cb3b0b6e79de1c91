#include "sdk/common/Uri.h"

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
  const std::size_t end = std::min(uri.find_first_of("?#"), uri.size());
  std::string path = uri.substr(0, end);
  for (const std::string& part : parts) {
    if (!path.ends_with('/')) path += '/';
    // Dots alone would lead up.
    path += part == "." ? "%2E" : part == ".." ? "%2E%2E" : EscapeData(part);
  }
  return path + uri.substr(end);
}

std::string AddQueryParam(std::string uri, std::string_view key, const std::optional<std::string>& value) {
  const std::size_t end = std::min(uri.find('#'), uri.size());
  std::string added = (uri.find('?') < end ? "&" : "?") + EscapeData(key);
  if (value) added += "=" + EscapeData(*value);
  return uri.insert(end, added);
}

}  // namespace Kelvora
