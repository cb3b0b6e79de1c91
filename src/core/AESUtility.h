#pragma once

#include <expected>
#include <filesystem>
#include <string>
#include <string_view>

namespace Quorvel {

// The key and vector, in Base64, that save files and the built-in resources were written with. They come from
// a settings file that stands beside the build, never from the code.
struct EncryptionKeys {
  std::string KeyString;  // 32 bytes
  std::string IVString;   // 16 bytes

  static std::expected<EncryptionKeys, std::string> Load(const std::filesystem::path& settings);
  static EncryptionKeys Create();  // random ones
};

// AES-256 with cipher-block chaining. The vector is always the same, because save files have no place for
// one. From any thread once the keys are set.
namespace AESUtility {

// Refuses keys of the wrong length.
[[nodiscard]] std::expected<void, std::string> SetKeys(const EncryptionKeys& keys);

// Fails only without keys.
std::expected<std::string, std::string> Encrypt(std::string_view bytes);
// Fails for data that was damaged or written with other keys.
std::expected<std::string, std::string> Decrypt(std::string_view bytes);

}  // namespace AESUtility
}  // namespace Quorvel
