#pragma once

#include "sdk/common/HttpCache.h"
#include "sdk/common/Log.h"

namespace Kelvora {

// Values on disk, by keys that differ as text. They outlive the program until they are too many or too old;
// what was put longest ago goes first.
//
//   FileSystemCache<std::string, Forecast> forecasts(folder, main, {.MaxAge = 3'600'000});
template <class Key, class Value>
class FileSystemCache {
 public:
  struct Form {
    std::function<std::string(const Key&)> TextOf = [](const Key& key) { return fmt::format("{}", key); };
    std::function<std::string(const Value&)> Write = [](const Value& value) {
      return Quorvel::ToJson(value).Write();
    };
    std::function<std::optional<Value>(const std::string&)> Read = ReadJsonText;  // none: it is damaged
  };

  FileSystemCache(std::filesystem::path folder, Executor& executor, HttpCache::Limits limits,
                  Form form = Form())
      : files_(std::move(folder), executor, limits), form_(std::move(form)) {}

  // Then reading a value renews it, as putting it does. Off at first.
  void SetUseLastAccessTime(bool isUsed) { files_.UseLastAccessTime = isUsed; }
  const HttpCache::Limits& GetLimits() const { return files_.GetLimits(); }
  void SetLimits(HttpCache::Limits limits) { files_.SetLimits(limits); }

  bool ContainsKey(const Key& key) { return files_.ContainsKey(form_.TextOf(key)); }
  void Put(const Key& key, const Value& value) {
    Guarded(key, "writing", [&](const std::string& name) {
      files_.Put(name, {.Response = {.StatusCode = 200, .Body = form_.Write(value)}});
    });
  }
  std::optional<Value> Get(const Key& key) {
    std::optional<Value> value;
    Guarded(key, "reading", [&](const std::string& name) {
      const auto entry = files_.Get(name);
      if (entry) value = form_.Read(entry->Response.Body);
      if (entry && !value) files_.Invalidate(name);
    });
    return value;
  }
  void Invalidate(const Key& key) {
    Guarded(key, "invalidating", [&](const std::string& name) { files_.Invalidate(name); });
  }
  void InvalidateAll() { files_.InvalidateAll(); }
  void Prune() { files_.Prune(); }
  std::size_t Count() { return files_.Count(); }

 private:
  // A form that throws costs the entry, also the older one that a new value was to replace.
  template <class F>
  void Guarded(const Key& key, std::string_view doing, F&& act) {
    std::optional<std::string> name;  // none for a key that the form can't write
    try {
      act(name.emplace(form_.TextOf(key)));
    } catch (...) {
      static const Logger log("Kelvora.CommonSdk.Collections.FileSystemCache");
      log.Warn("An error occurred {} a cache entry for key '{}' to the file system: {}", doing,
               name ? HttpCache::DigestOf(*name) : "", MessageOf(std::current_exception()));
      if (name) files_.Invalidate(*name);
    }
  }
  static std::optional<Value> ReadJsonText(const std::string& text) {
    const auto json = Quorvel::Json::Parse(text);
    Value value{};
    Quorvel::Reading reading;
    if (!json || !Quorvel::FromJson(*json, value, reading) || !reading.Problems.empty()) return std::nullopt;
    return value;
  }

  HttpCache files_;
  Form form_;
};

}  // namespace Kelvora
