#include "core/Encryption.h"

#include "base/Base64.h"
#include "core/AESUtility.h"
#include "core/services/TextResources.h"

namespace Quorvel {
namespace {

std::optional<std::string> Load(std::string_view jsonAssetPath) {
  ITextResources* resources = Service<ITextResources>::Get();
  return resources ? resources->LoadText(fmt::format("Data/{}", jsonAssetPath)) : std::nullopt;
}

std::unexpected<std::string> In(std::string_view resource, std::string_view problem) {
  return std::unexpected(fmt::format("Data/{}: {}", resource, problem));
}

}  // namespace

std::expected<Json, std::string> Encryption::GetJsonData(std::string_view jsonAssetPath) {
  const auto text = Load(jsonAssetPath);
  if (!text) return In(jsonAssetPath, "no such resource");
  auto json = GetDecryptedJson(*text);
  if (!json) return In(jsonAssetPath, json.error());
  return json;
}

std::expected<Json, std::string> Encryption::GetCheckedJsonData(std::string_view jsonAssetPath) {
  return Load(jsonAssetPath) ? GetJsonData(jsonAssetPath) : Json();
}

std::expected<std::string, std::string> Encryption::Pack(const Json& content) {
  const auto encrypted = AESUtility::Encrypt(content.Write());
  if (!encrypted) return std::unexpected(encrypted.error());
  Json resource;
  resource.Set("Content", Base64::Encode(*encrypted));
  return resource.Write();
}

std::expected<Json, std::string> Encryption::GetDecryptedJson(std::string_view resource) {
  const auto json = Json::Parse(resource);
  if (!json) return std::unexpected(json.error().ToText());
  const Json& content = (*json)["Content"];
  const auto bytes = content.IsText() ? Base64::Decode(content.Text()) : std::nullopt;
  if (!bytes) return std::unexpected("\"Content\" is no Base64 text");
  const auto plain = AESUtility::Decrypt(*bytes);
  if (!plain) return std::unexpected(plain.error());
  auto decrypted = Json::Parse(*plain);
  if (!decrypted) return std::unexpected("decrypted: " + decrypted.error().ToText());
  return *std::move(decrypted);
}

}  // namespace Quorvel
