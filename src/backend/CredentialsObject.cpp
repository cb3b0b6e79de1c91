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

Json LoadServerDocument(std::string_view name) {
  const std::string file = fmt::format("{}.json", name);
  const char* folder = std::getenv("GAME_SERVERS");
  const std::filesystem::path own = folder ? std::filesystem::path(folder) / file : std::filesystem::path();
  std::error_code ignored;
  std::expected<Json, std::string> document;
  if (std::filesystem::exists(own, ignored)) {
    document = Files::ReadJson(own);
  } else {
    document = Encryption::GetCheckedJsonData(name);
    if (document && document->IsNull())
      document = Files::ReadJson(Engine::Current().Options().Assets / "config" / file);
  }
  if (document) return *std::move(document);
  Logger::Log(LogCode::ConfigurationLoadError, document.error());
  return {};
}

}  // namespace Quorvel
