#include "core/AESUtility.h"

#include <openssl/evp.h>

#include "base/Base64.h"
#include "base/Crypto.h"
#include "base/Files.h"
#include "base/Records.h"

namespace Quorvel {

RECORD(EncryptionKeys, KeyString, IVString)

namespace {

constexpr std::size_t keySize = 32, vectorSize = 16, blockSize = 16;
std::string key, vector;  // decoded

const unsigned char* Bytes(std::string_view text) {
  return reinterpret_cast<const unsigned char*>(text.data());
}

std::expected<std::string, std::string> Convert(std::string_view input, bool encrypt) {
  if (key.empty()) return std::unexpected("the encryption keys are not set");
  if (input.size() > std::numeric_limits<int>::max() - blockSize) return std::unexpected("too much data");
  const std::unique_ptr<EVP_CIPHER_CTX, void (*)(EVP_CIPHER_CTX*)> cipher(EVP_CIPHER_CTX_new(),
                                                                          EVP_CIPHER_CTX_free);
  std::string output(input.size() + blockSize, '\0');
  auto* to = reinterpret_cast<unsigned char*>(output.data());
  int size = 0, rest = 0;
  if (!cipher ||
      !EVP_CipherInit_ex(cipher.get(), EVP_aes_256_cbc(), nullptr, Bytes(key), Bytes(vector), encrypt) ||
      !EVP_CipherUpdate(cipher.get(), to, &size, Bytes(input), static_cast<int>(input.size())) ||
      !EVP_CipherFinal_ex(cipher.get(), to + size, &rest))
    return std::unexpected(encrypt ? "encryption failed" : "damaged, or encrypted with other keys");
  output.resize(static_cast<std::size_t>(size + rest));
  return output;
}

}  // namespace

std::expected<EncryptionKeys, std::string> EncryptionKeys::Load(const std::filesystem::path& settings) {
  const auto json = Files::ReadJson(settings);
  if (!json) return std::unexpected(json.error());
  return FromJson<EncryptionKeys>(*json);
}

EncryptionKeys EncryptionKeys::Create() {
  const std::string bytes = Crypto::RandomBytes(keySize + vectorSize);
  return {Base64::Encode(bytes.substr(0, keySize)), Base64::Encode(bytes.substr(keySize))};
}

std::expected<void, std::string> AESUtility::SetKeys(const EncryptionKeys& keys) {
  const auto newKey = Base64::Decode(keys.KeyString);
  const auto newVector = Base64::Decode(keys.IVString);
  if (!newKey || newKey->size() != keySize || !newVector || newVector->size() != vectorSize)
    return std::unexpected("the encryption keys need 32 and 16 bytes in Base64");
  key = *newKey;
  vector = *newVector;
  return {};
}

std::expected<std::string, std::string> AESUtility::Encrypt(std::string_view bytes) {
  return Convert(bytes, true);
}
std::expected<std::string, std::string> AESUtility::Decrypt(std::string_view bytes) {
  if (bytes.empty()) return "";  // an empty stream holds nothing to check
  return Convert(bytes, false);
}

}  // namespace Quorvel
