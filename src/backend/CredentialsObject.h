#pragma once

#include <filesystem>
#include <optional>

#include "backend/JsonCredentials.h"
#include "engine/scene/Component.h"

namespace Quorvel {

// Keeps the credentials for everybody who needs them.
class CredentialsObject : public Component {
  COMPONENT_BODY(CredentialsObject)
 public:
  static constexpr const char* CredentialsFileName = "credentialAsset";

  const JsonCredentials& Data();  // loaded at the first use
  void SetData(JsonCredentials credentials) { credentials_ = std::move(credentials); }

  static JsonCredentials LoadCredentials(std::string_view file);

 private:
  std::optional<JsonCredentials> credentials_;
};

// A built-in document about the servers: the encrypted resource "Data/<name>", or the readable
// file config/<name>.json among the assets, which leads to the local backend. The operator's own goes before
// both.
Json LoadServerDocument(std::string_view name);
// <name>.json in the folder that the variable GAME_SERVERS names, if it is there.
std::optional<std::filesystem::path> FindOperatorsDocument(std::string_view name);

}  // namespace Quorvel
