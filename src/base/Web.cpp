/*
 * Takes web addresses and HTTP dates apart with libcurl and compares text without regard to the
 * case of A to Z.
 */
#include "base/Web.h"

#include <curl/curl.h>

namespace Quorvel {
namespace {

char Lower(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c; }

std::string Part(CURLU* address, CURLUPart part, unsigned int flags = 0) {
  char* text = nullptr;
  if (curl_url_get(address, part, &text, flags) != CURLUE_OK) return "";
  // The text belongs to libcurl, so it is copied before it is freed. A part that the address lacks
  // gives "".
  std::string copy = text;
  curl_free(text);
  return copy;
}

}  // namespace

bool IgnoringCase::operator()(std::string_view a, std::string_view b) const {
  return std::ranges::lexicographical_compare(a, b, {}, Lower, Lower);
}

std::optional<std::int64_t> ParseHttpDate(const std::string& text) {
  // curl_getdate reports failure as -1, so times before 1970 count as unreadable too. The result
  // is in milliseconds.
  const std::int64_t seconds = curl_getdate(text.c_str(), nullptr);
  return seconds < 0 ? std::nullopt : std::optional(seconds * 1000);
}

std::optional<WebAddress> WebAddress::Parse(const std::string& text) {
  const std::unique_ptr<CURLU, void (*)(CURLU*)> address(curl_url(), curl_url_cleanup);
  // Without flags libcurl wants a scheme, so "example.com/a" is refused.
  if (!address || curl_url_set(address.get(), CURLUPART_URL, text.c_str(), 0) != CURLUE_OK) return {};
  WebAddress parts{.Scheme = Part(address.get(), CURLUPART_SCHEME),
                   .Host = Part(address.get(), CURLUPART_HOST),
                   .Port = Part(address.get(), CURLUPART_PORT, CURLU_DEFAULT_PORT),
                   .Path = Part(address.get(), CURLUPART_PATH),
                   .Query = Part(address.get(), CURLUPART_QUERY)};
  std::ranges::transform(parts.Host, parts.Host.begin(), Lower);
  // IPv6 hosts come in brackets: "[::1]" becomes "::1", the form IsThisMachine compares with.
  if (parts.Host.starts_with('[') && parts.Host.ends_with(']'))
    parts.Host = parts.Host.substr(1, parts.Host.size() - 2);
  if (parts.Host.empty()) return {};
  return parts;
}

bool WebAddress::IsThisMachine() const {
  // Keeps out names that merely begin like a loopback address, such as "127.example.com".
  const bool isNumber = Host.find_first_not_of("0123456789.") == std::string::npos;
  return Host == "localhost" || Host == "::1" || (isNumber && Host.starts_with("127."));
}

}  // namespace Quorvel
