#pragma once

#include <filesystem>
#include <list>
#include <unordered_map>

#include "sdk/common/Http.h"

namespace Kelvora {

// Answers to GET requests on disk: a record and a body file for each address, the least recently used ones
// first to go. What was fetched for a player who is logged in is never kept.
class HttpCache {
 public:
  struct Limits {                                               // 0 entries or bytes: no limit
    std::int64_t MaxAge = 3'600'000, PruneFrequency = 900'000;  // milliseconds
    std::size_t MaxSize = 10'000;                               // entries
    std::int64_t MaxStorageBytes = 100'000'000;
  };
  struct Entry {
    std::optional<std::string> ETag, LastModified;  // as they came
    std::int64_t Expiration = -1;                   // UTC milliseconds; -1: to be asked for each time
    HttpResponse Response;

    // The form on disk: all but the body, which lies beside it. Nothing for a record that is damaged, that of
    // another address, or one whose body is not the one that it was written for.
    std::string ToRecord(const std::string& uri) const;
    static std::optional<Entry> FromRecord(std::string_view record, const std::string& uri, std::string body);
  };

  HttpCache(std::filesystem::path folder, Executor& executor, Limits limits);
  ~HttpCache();
  HttpCache(const HttpCache&) = delete;

  std::optional<Entry> Get(const std::string& uri);
  void Put(const std::string& uri, const Entry& entry);
  void Invalidate(const std::string& uri);
  void InvalidateAll();
  void Prune();
  std::size_t Count();

 private:
  struct File {
    std::string Key;
    std::int64_t Time = 0, Length = 0;
  };
  using Files = std::list<File>;  // the longest unused one first

  void Init();
  void Drop(Files::iterator file);
  std::filesystem::path RecordOf(const std::string& key) const;

  const std::filesystem::path folder_;
  Executor& executor_;
  const Limits limits_;
  bool isInitialized_ = false;
  Files files_;
  std::unordered_map<std::string, Files::iterator> index_;
  std::int64_t total_ = 0;
  std::function<void()> stopPruning_;
};

// Answers from the cache while they are fresh, and asks the server whether older ones still hold. Each answer
// says in the header "X-KL-Cache" whether it was a "hit" or a "miss".
HttpService CachedHttpService(Executor& executor, HttpService inner, HttpCache& cache);
bool FromCache(const HttpResponse& response);

}  // namespace Kelvora
