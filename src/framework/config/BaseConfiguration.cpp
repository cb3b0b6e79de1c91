#include "framework/config/BaseConfiguration.h"

#include "base/Records.h"
#include "core/Logger.h"
#include "core/services/PreferenceStore.h"

namespace Quorvel {

bool ConfigurationDocument::CanLoadFromPrefs() const {
  const IPreferenceStore* store = Service<IPreferenceStore>::Get();
  return store && store->HasKey(prefsKey_);
}

void ConfigurationDocument::SaveToPrefs() {
  IPreferenceStore* store = Service<IPreferenceStore>::Get();
  if (!store) return;
  if (HasRecord()) {
    store->SetString(prefsKey_, WriteRecord().Write());
  } else {
    store->DeleteKey(prefsKey_);
  }
}

void ConfigurationDocument::LoadFromPrefs() {
  const IPreferenceStore* store = Service<IPreferenceStore>::Get();
  if (const auto text = store ? store->GetString(prefsKey_) : std::nullopt)
    LoadFromJson(std::string_view(*text));
}

void ConfigurationDocument::UpdateContent(const Json& content) {
  bool isTaken = false;
  if (content.IsNull()) {
    Clear();
    isTaken = !HasRecord();
  } else if (const std::string fault = FindFault(content); !fault.empty()) {
    LogLoadError(fault);
  } else {
    isTaken = LoadFromJson(content);
  }
  if (isTaken) SaveToPrefs();
}

bool ConfigurationDocument::LoadFromJson(std::string_view text) {
  const auto json = Json::Parse(text);
  if (json) return LoadFromJson(*json);
  LogLoadError(json.error().ToText());
  return false;
}

bool ConfigurationDocument::LoadFromJson(const Json& content) {
  std::string problem;
  if (!ReadRecord(content, problem)) {
    LogLoadError(problem);
    return false;
  }
  OnLoaded();
  return true;
}

void ConfigurationDocument::LogLoadError(std::string_view reason) const {
  Logger::Log(LogCode::ConfigurationLoadError, fmt::format("{}::Load() failed to load json", prefsKey_),
              fmt::format("reason: {}", reason));
}

bool ConfigurationDocument::ReadWhole(const ValueType& type, void* record, const Json& content,
                                      std::string& problem) {
  Reading reading({.FromServer = true});
  ReadValue(type, record, content, reading);
  if (reading.Problems.empty()) return true;
  problem = reading.Problems.front();
  return false;
}

Json ConfigurationDocument::WriteWhole(const ValueType& type, const void* record) {
  return WriteValue(type, record, {});
}

}  // namespace Quorvel
