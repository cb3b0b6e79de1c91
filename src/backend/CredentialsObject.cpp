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
  std::expected<Json, std::string> document;
  if (const char* folder = std::getenv("GAME_SERVERS")) {
    document = Files::ReadJson(std::filesystem::path(folder) / file);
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
