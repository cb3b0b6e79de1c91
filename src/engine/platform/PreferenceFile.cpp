#include "engine/platform/PreferenceFile.h"

#include "base/Files.h"
#include "base/Json.h"
#include "base/Log.h"

namespace Quorvel {

PreferenceFile::PreferenceFile(std::filesystem::path file) : file_(std::move(file)) {
  std::error_code ignored;
  if (file_.empty() || !std::filesystem::exists(file_, ignored)) return;
  const auto text = Files::Read(file_);
  const auto json = text ? Json::Parse(*text) : std::unexpected(JsonError{text.error()});
  if (!json || !json->IsObject()) {
    const std::filesystem::path kept = Files::KeepDamaged(file_);
    Log::Error("preferences cannot be read ({}); the file is kept as {}",
               json ? "no JSON object" : json.error().ToText(), kept.string());
    return;
  }
  for (const JsonMember& member : json->Members()) values_[member.Key] = member.Value.Text();
}

std::string PreferenceFile::Get(const std::string& key, std::string fallback) const {
  const std::string* value = values_.Find(key);
  return value ? *value : std::move(fallback);
}

void PreferenceFile::Set(const std::string& key, std::string value) {
  std::string* old = values_.Find(key);
  if (old && *old == value) return;
  values_[key] = std::move(value);
  hasChanged_ = true;
}

void PreferenceFile::Remove(const std::string& key) { hasChanged_ |= values_.Remove(key); }

void PreferenceFile::Clear() {
  hasChanged_ |= !values_.empty();
  values_.clear();
}

std::expected<void, std::string> PreferenceFile::Flush() {
  if (!hasChanged_ || file_.empty()) return {};
  Json json = Json::MakeObject();
  for (const auto& [key, value] : values_) json.Members().push_back({key, value});
  const auto written = Files::Write(file_, json.Write(1), Files::Readers::Owner);
  hasChanged_ = !written;
  return written;
}

}  // namespace Quorvel
