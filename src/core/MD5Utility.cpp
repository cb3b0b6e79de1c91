/*
 * Computes MD5 digests of bytes, streams and files as hexadecimal text; a file is opened and goes
 * the way of a stream.
 */
#include "core/MD5Utility.h"

#include <fstream>

#include "base/Crypto.h"

namespace Quorvel {

std::string MD5Utility::GetMD5Hash(std::string_view bytes) { return FinalizeHash(Crypto::Md5(bytes)); }
std::string MD5Utility::GetMD5Hash(std::istream& stream) { return FinalizeHash(Crypto::Md5(stream)); }

std::string MD5Utility::GetMD5HashOfFile(const std::filesystem::path& path) {
  if (!std::filesystem::is_regular_file(path)) return "";
  // Binary, since text mode on Windows would change line ends and with them the digest.
  std::ifstream file(path, std::ios::binary);
  if (!file) throw std::runtime_error("cannot open " + path.string());
  return GetMD5Hash(file);
}

std::string MD5Utility::FinalizeHash(std::string_view digest) { return Crypto::Hex(digest); }

}  // namespace Quorvel
