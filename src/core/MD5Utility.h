#pragma once

#include <filesystem>
#include <iosfwd>
#include <string>
#include <string_view>

// MD5 digests as 32 lower-case hexadecimal digits. They tell files apart; they protect nothing.
namespace Quorvel::MD5Utility {

std::string GetMD5Hash(std::string_view bytes);
// From the current position to the end.
std::string GetMD5Hash(std::istream& stream);
// "" when there is no such file. Throws std::runtime_error when it can't be read.
std::string GetMD5HashOfFile(const std::filesystem::path& path);

// Two digits for each byte.
std::string FinalizeHash(std::string_view digest);

}  // namespace Quorvel::MD5Utility
