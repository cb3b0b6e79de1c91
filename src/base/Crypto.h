#pragma once

#include <iosfwd>
#include <string>
#include <string_view>

// Digests and random bytes. All results are raw bytes; Hex makes them readable.
namespace Quorvel::Crypto {

// Tells contents apart and protects nothing. The stream is read from its current position to the end.
std::string Md5(std::string_view bytes);
std::string Md5(std::istream& stream);

std::string Sha256(std::string_view bytes);
std::string HmacSha256(std::string_view key, std::string_view message);

// From the system's generator, fit for keys and identifiers.
std::string RandomBytes(std::size_t count);

// Two lower-case digits for each byte.
std::string Hex(std::string_view bytes);

}  // namespace Quorvel::Crypto
