#include "backend/CredentialsObject.h"

#include "base/Files.h"
#include "core/Encryption.h"
#include "core/Logger.h"
#include "engine/Engine.h"

namespace Quorvel {

COMPONENT(CredentialsObject, Component)

const JsonCredentials& CredentialsObject::Data() {
  if (!credentials_) credentials_ = LoadCredentials(CredentialsFileName);
  return *credentials_;
}

JsonCredentials CredentialsObject::LoadCredentials(std::string_view file) {
  return JsonCredentials::CreateFromJson(LoadServerDocument(file));
}

std::optional<std::filesystem::path> FindOperatorsDocument(std::string_view name) {
  const char* folder = std::getenv("GAME_SERVERS");
  if (!folder) return {};
  std::filesystem::path file = std::filesystem::path(folder) / fmt::format("{}.json", name);
  std::error_code ignored;
  return std::filesystem::exists(file, ignored) ? std::optional(std::move(file)) : std::nullopt;
}

Json LoadServerDocument(std::string_view name) {
  std::expected<Json, std::string> document;
  if (const auto own = FindOperatorsDocument(name)) {
    document = Files::ReadJson(*own);
  } else {
    document = Encryption::GetCheckedJsonData(name);
    if (document && document->IsNull())
      document =
          Files::ReadJson(Engine::Current().Options().Assets / "config" / fmt::format("{}.json", name));
  }
  if (document) return *std::move(document);
  Logger::Log(LogCode::ConfigurationLoadError, document.error());
  return {};
}

}  // namespace Quorvel
