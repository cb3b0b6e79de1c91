#include "core/MD5Utility.h"

#include <openssl/evp.h>

#include <fstream>
#include <sstream>

namespace Quorvel {

std::string MD5Utility::GetMD5Hash(std::string_view bytes) {
  std::istringstream stream{std::string(bytes)};
  return GetMD5Hash(stream);
}

std::string MD5Utility::GetMD5Hash(std::istream& stream) {
  const std::unique_ptr<EVP_MD_CTX, void (*)(EVP_MD_CTX*)> context(EVP_MD_CTX_new(), EVP_MD_CTX_free);
  std::array<char, 65536> block{};
  std::array<char, EVP_MAX_MD_SIZE> digest{};
  unsigned int size = 0;
  bool works = context && EVP_DigestInit_ex(context.get(), EVP_md5(), nullptr);
  while (works && (stream.read(block.data(), block.size()), stream.gcount() > 0))
    works = EVP_DigestUpdate(context.get(), block.data(), static_cast<std::size_t>(stream.gcount()));
  if (!works || stream.bad() ||
      !EVP_DigestFinal_ex(context.get(), reinterpret_cast<unsigned char*>(digest.data()), &size))
    throw std::runtime_error("cannot make an MD5 digest");
  return FinalizeHash({digest.data(), size});
}

std::string MD5Utility::GetMD5HashOfFile(const std::filesystem::path& path) {
  if (!std::filesystem::is_regular_file(path)) return "";
  std::ifstream file(path, std::ios::binary);
  if (!file) throw std::runtime_error("cannot open " + path.string());
  return GetMD5Hash(file);
}

std::string MD5Utility::FinalizeHash(std::string_view digest) {
  std::string text;
  for (const char byte : digest) text += fmt::format("{:02x}", static_cast<unsigned char>(byte));
  return text;
}

}  // namespace Quorvel
