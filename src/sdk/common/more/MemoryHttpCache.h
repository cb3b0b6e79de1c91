#pragma once

#include "sdk/common/HttpCache.h"
#include "sdk/common/more/MemoryCache.h"

namespace Kelvora {

// Answers that end with the program.
//
//   MemoryHttpCache answers(main, 60'000, 100, 1'000'000);
//   HttpService http = CachedHttpService(main, inner, answers);
class MemoryHttpCache : public IHttpCache {
 public:
  // The age is in milliseconds, the bytes are those of the bodies. None, or 0 entries or bytes: no limit.
  MemoryHttpCache(Executor& executor, std::optional<std::int64_t> maxAge, int maxSize,
                  std::uint64_t maxMemoryBytes)
      : entries_(&executor) {
    entries_.MaxAge = maxAge;
    entries_.MaxSize = maxSize;
    entries_.MaxBytes = maxMemoryBytes;
    entries_.PruneEvery = maxSize / 4;
    entries_.ValueSizer = [](const Entry& entry) { return entry.Response.Body.size(); };
  }

  std::optional<Entry> Get(const std::string& uri) override { return entries_.TryGetValue(uri); }
  void Put(const std::string& uri, const Entry& entry) override { entries_.Put(uri, entry); }
  void Invalidate(const std::string& uri) override { entries_.Invalidate(uri); }
  void InvalidateAll() override { entries_.InvalidateAll(); }

 private:
  MemoryCache<std::string, Entry> entries_;
};

}  // namespace Kelvora
