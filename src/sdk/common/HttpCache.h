#pragma once

#include <filesystem>
#include <list>
#include <unordered_map>

#include "sdk/common/Http.h"

namespace Kelvora {

// Where CachedHttpService keeps answers by their address: an HttpCache, or a MemoryHttpCache.
class IHttpCache {
 public:
  struct Entry {
    std::optional<std::string> ETag, LastModified;  // as they came
    std::int64_t Expiration = -1;                   // UTC milliseconds; -1: to be asked for each time
    HttpResponse Response;

    // The form on disk: all but credentials and the body, which lies beside it. Nothing for a record that is
    // damaged, that of another address, or one whose body is not the one that it was written for.
    std::string ToRecord(const std::string& uri) const;
    static std::optional<Entry> FromRecord(std::string_view record, const std::string& uri, std::string body);
  };

  static std::string DigestOf(std::string_view bytes);  // stands for an address in file names and in the log

  virtual ~IHttpCache() = default;
  virtual std::optional<Entry> Get(const std::string& uri) = 0;
  virtual void Put(const std::string& uri, const Entry& entry) = 0;
  virtual void Invalidate(const std::string& uri) = 0;
  virtual void InvalidateAll() = 0;
};

// On disk: a record and a body file for each address; what was put longest ago is the first to go. The first
// use makes the folder. If that fails, the cache stays empty for good.
class HttpCache : public IHttpCache {
 public:
  struct Limits {                           // none, or 0 entries or bytes: no limit
    std::optional<std::int64_t> MaxAge;     // milliseconds
    std::int64_t PruneFrequency = 300'000;  // milliseconds
    std::size_t MaxSize = 0;                // entries
    std::int64_t MaxStorageBytes = 0;
  };

  HttpCache(std::filesystem::path folder, Executor& executor, Limits limits);
  ~HttpCache() override;
  HttpCache(const HttpCache&) = delete;

  bool UseLastAccessTime = false;  // reading an entry renews it, as putting it does

  const Limits& GetLimits() const { return limits_; }
  void SetLimits(Limits limits);  // the next pass comes a whole period from now

  std::optional<Entry> Get(const std::string& uri) override;
  void Put(const std::string& uri, const Entry& entry) override;
  void Invalidate(const std::string& uri) override;
  void InvalidateAll() override;
  bool ContainsKey(const std::string& uri);  // looks neither at its age nor at its files
  void Prune();
  std::size_t Count();

 private:
  struct File {
    std::string Key;
    std::int64_t Time = 0, Length = 0;
  };
  using Files = std::list<File>;  // the longest unused one first

  bool Init();  // whether it has its folder
  std::error_code MakeFolder() const;
  void ReadIndex();
  void ResetPruneJob();
  bool IsExpired(const File& file, std::int64_t now) const;
  void Drop(Files::iterator file);
  std::filesystem::path RecordOf(const std::string& key) const;

  const std::filesystem::path folder_;
  Executor& executor_;
  Limits limits_;
  std::optional<bool> isEnabled_;  // none before the first use
  Files files_;
  std::unordered_map<std::string, Files::iterator> index_;
  std::int64_t total_ = 0;
  std::function<void()> stopPruning_;
};

// Answers from the cache while they are fresh, and asks the server whether older ones still hold. Each answer
// says in the header "X-KL-Cache" whether it was a "hit" or a "miss". What is fetched for a player who is
// logged in is never kept.
HttpService CachedHttpService(Executor& executor, HttpService inner, IHttpCache& cache);
bool FromCache(const HttpResponse& response);

}  // namespace Kelvora
