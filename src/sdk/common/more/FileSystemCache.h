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
    Guarded(key, "writing", [&] {
      files_.Put(form_.TextOf(key), {.Response = {.StatusCode = 200, .Body = form_.Write(value)}});
    });
  }
  std::optional<Value> Get(const Key& key) {
    const auto entry = files_.Get(form_.TextOf(key));
    std::optional<Value> value;
    if (!entry) return value;
    Guarded(key, "reading", [&] { value = form_.Read(entry->Response.Body); });
    if (!value) Invalidate(key);
    return value;
  }
  void Invalidate(const Key& key) { files_.Invalidate(form_.TextOf(key)); }
  void InvalidateAll() { files_.InvalidateAll(); }
  void Prune() { files_.Prune(); }
  std::size_t Count() { return files_.Count(); }

 private:
  // A form that throws costs the entry, also the older one that a new value was to replace.
  template <class F>
  void Guarded(const Key& key, std::string_view doing, F&& act) {
    try {
      act();
    } catch (...) {
      static const Logger log("Kelvora.CommonSdk.Collections.FileSystemCache");
      log.Warn("An error occurred {} a cache entry for key '{}' to the file system: {}", doing,
               HttpCache::DigestOf(form_.TextOf(key)), MessageOf(std::current_exception()));
      Invalidate(key);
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
