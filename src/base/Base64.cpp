/*
 * Turns bytes into Base64 text and back through OpenSSL's block calls; both ways size the buffer
 * up front and cut it afterwards.
 */
#include "base/Base64.h"

#include <openssl/evp.h>

namespace Quorvel {

std::string Base64::Encode(std::string_view bytes) {
  std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0');  // one more for the closing zero
  EVP_EncodeBlock(reinterpret_cast<unsigned char*>(text.data()),
                  reinterpret_cast<const unsigned char*>(bytes.data()), static_cast<int>(bytes.size()));
  text.pop_back();
  return text;
}

std::optional<std::string> Base64::Decode(std::string_view text) {
  std::string digits;
  for (const char c : text) {
    if (!std::isspace(static_cast<unsigned char>(c))) digits += c;
  }
  // Text of nothing but '=' finds no other character; npos + 1 wraps to 0, so the whole length
  // counts as padding.
  const std::size_t padding = digits.size() - std::min(digits.find_last_not_of('=') + 1, digits.size());
  if (digits.size() % 4 != 0 || padding > 2 || digits.find('=') < digits.size() - padding)
    return std::nullopt;
  std::string bytes(digits.size() / 4 * 3, '\0');
  const int size =
      EVP_DecodeBlock(reinterpret_cast<unsigned char*>(bytes.data()),
                      reinterpret_cast<const unsigned char*>(digits.data()), static_cast<int>(digits.size()));
  if (size < 0) return std::nullopt;
  // The decoder counts padding as zero bytes: "TWE=" gives 3 bytes, 1 of them padding, so 2
  // remain.
  bytes.resize(static_cast<std::size_t>(size) - padding);
  return bytes;
}

}  // namespace Quorvel
