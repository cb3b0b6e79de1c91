#pragma once

#include <expected>
#include <string>
#include <string_view>

#include "base/Json.h"

namespace Quorvel {

// The built-in resources that ship encrypted: {"Content": Base64 of the encrypted JSON text}. The tool
// encrypt_resource writes them.
namespace Encryption {

// The resource "Data/<jsonAssetPath>".
std::expected<Json, std::string> GetJsonData(std::string_view jsonAssetPath);
// The same; null when there is no such resource.
std::expected<Json, std::string> GetCheckedJsonData(std::string_view jsonAssetPath);

// Between plain JSON and the text of such a resource.
std::expected<std::string, std::string> Pack(const Json& content);
std::expected<Json, std::string> GetDecryptedJson(std::string_view resource);

}  // namespace Encryption
}  // namespace Quorvel
