#include "sdk/common/HttpCache.h"

#include "base/Clock.h"
#include "base/Crypto.h"
#include "base/Files.h"
#include "sdk/common/Log.h"

// The record file holds everything but the body, which lies beside it as ".NAME.body". The log names keys
// by their digest, as an address can hold identifiers.
namespace Kelvora {
namespace {

namespace fs = std::filesystem;
using Quorvel::Json;
using Quorvel::Clock::UtcNow;
using Quorvel::Files::Flush;
using Quorvel::Files::Readers;

const Logger& CacheLog() {
  static const Logger log("Kelvora.CommonSdk.Collections.FileSystemCache");
  return log;
}

bool IsKey(std::string_view name) {
  return name.size() == 32 && name.find_first_not_of("0123456789ABCDEF") == std::string_view::npos;
}
fs::path BodyOf(const fs::path& record) {
  return record.parent_path() / ("." + record.filename().string() + ".body");
}

Json TextOrNull(const std::optional<std::string>& text) { return text ? Json(*text) : Json(); }
std::optional<std::string> TextIn(const Json& json) {
  return json.IsText() ? std::optional(json.Text()) : std::nullopt;
}

// "01:30:00", "2.00:00:00.5000000"
std::string DurationText(std::int64_t milliseconds) {
  const std::int64_t seconds = milliseconds / 1000, days = seconds / 86'400, rest = milliseconds % 1000;
  return fmt::format("{}{:02}:{:02}:{:02}{}", days ? fmt::format("{}.", days) : "", seconds / 3600 % 24,
                     seconds / 60 % 60, seconds % 60, rest ? fmt::format(".{:03}0000", rest) : "");
}

}  // namespace

std::string IHttpCache::DigestOf(std::string_view bytes) {
  std::string digest = Quorvel::Crypto::Hex(Quorvel::Crypto::Md5(bytes));
  for (char& c : digest) c = static_cast<char>(std::toupper(static_cast<unsigned char>(c)));
  return digest;
}

std::string IHttpCache::Entry::ToRecord(const std::string& uri) const {
  Json headers = Json::MakeObject(), response = Json::MakeObject();
  for (const auto& [name, value] : WithoutCredentials(Response.Headers)) headers.Set(name, value);
  Json request = StoredFormOf(Response.Request ? *Response.Request : HttpRequest());
  request.Set("Uri", uri);
  response.Set("Headers", headers);
  response.Set("StatusCode", Response.StatusCode);
  response.Set("Request", request);
  response.Set("Body", Json());
  Json record = Json::MakeObject();
  record.Set("ETag", TextOrNull(ETag));
  record.Set("Response", response);
  record.Set("Expiration", Expiration);
  record.Set("LastModified", TextOrNull(LastModified));
  record.Set("BodyDigest", DigestOf(Response.Body));
  return record.Write();
}

std::optional<IHttpCache::Entry> IHttpCache::Entry::FromRecord(std::string_view record,
                                                               const std::string& uri, std::string body) {
  const auto json = Json::Parse(record);
  if (!json) return std::nullopt;
  const Json& response = (*json)["Response"];
  if (response["Request"]["Uri"].Text() != uri || (*json)["BodyDigest"].Text() != DigestOf(body))
    return std::nullopt;
  Entry entry{.ETag = TextIn((*json)["ETag"]),
              .LastModified = TextIn((*json)["LastModified"]),
              .Expiration = (*json)["Expiration"].Int(-1),
              .Response = {.StatusCode = static_cast<int>(response["StatusCode"].Int()),
                           .Headers = {},
                           .Body = std::move(body)}};
  for (const auto& header : response["Headers"].Members())
    entry.Response.Headers[header.Key] = header.Value.Text();
  if (auto request = RequestFromStoredForm(response["Request"]))
    entry.Response.Request = std::make_shared<const HttpRequest>(*std::move(request));
  return entry;
}

HttpCache::HttpCache(fs::path folder, Executor& executor, Limits limits)
    : folder_(std::move(folder)), executor_(executor), limits_(limits) {}

HttpCache::~HttpCache() {
  if (stopPruning_) stopPruning_();
}

fs::path HttpCache::RecordOf(const std::string& key) const { return folder_ / key.substr(0, 2) / key; }

bool HttpCache::IsExpired(const File& file, std::int64_t now) const {
  return limits_.MaxAge && now - file.Time > *limits_.MaxAge;
}

std::error_code HttpCache::MakeFolder() const {
  std::error_code error, ignored;
  if (fs::create_directories(folder_, error)) fs::permissions(folder_, fs::perms::owner_all, ignored);
  return error;
}

bool HttpCache::Init() {
  if (isEnabled_) return *isEnabled_;
  const std::error_code error = MakeFolder();
  isEnabled_ = !error;
  if (error) {
    CacheLog().Error("Could not create the folder for the file system cache, caching will be disabled! {}",
                     error.message());
    return false;
  }
  // Another version's files are dropped as a whole.
  const fs::path marker = folder_.parent_path() / ("." + folder_.filename().string() + ".version");
  if (const auto version = Quorvel::Files::Read(marker); !version || *version != "1") {
    InvalidateAll();
    if (const auto written = Quorvel::Files::Write(marker, "1", Readers::Owner, Flush::Later); !written)
      CacheLog().Warn("{}", written.error());
  }
  ReadIndex();
  Prune();
  return true;
}

void HttpCache::ReadIndex() {
  std::vector<File> found;
  std::error_code error;
  for (fs::recursive_directory_iterator at(folder_, error), end; !error && at != end; at.increment(error)) {
    const fs::path& path = at->path();
    const std::string name = path.filename().string();
    std::error_code ignored;
    if (!at->is_regular_file(ignored)) continue;
    if (!IsKey(name)) {  // a killed program may leave a body without its record, or half a file
      const std::string owner = name.starts_with('.') && name.ends_with(".body") ? name.substr(1, 32) : "";
      if (!IsKey(owner) || !fs::exists(path.parent_path() / owner, ignored)) fs::remove(path, ignored);
      continue;
    }
    const auto age = fs::file_time_type::clock::now() - fs::last_write_time(path, ignored);
    std::int64_t length = static_cast<std::int64_t>(fs::file_size(path, ignored));
    if (fs::exists(BodyOf(path), ignored))
      length += static_cast<std::int64_t>(fs::file_size(BodyOf(path), ignored));
    found.push_back(
        {name, UtcNow() - std::chrono::duration_cast<std::chrono::milliseconds>(age).count(), length});
  }
  std::ranges::stable_sort(found, {}, &File::Time);
  for (File& file : found) {
    total_ += file.Length;
    const std::string key = file.Key;
    index_[key] = files_.insert(files_.end(), std::move(file));
  }
}

void HttpCache::SetLimits(Limits limits) {
  limits_ = limits;
  if (stopPruning_) ResetPruneJob();
}

std::optional<HttpCache::Entry> HttpCache::Get(const std::string& uri) {
  if (!Init()) return std::nullopt;
  const std::string key = DigestOf(uri);
  const fs::path path = RecordOf(key);
  const auto indexed = index_.find(key);
  std::error_code ignored;
  if (indexed == index_.end() || IsExpired(*indexed->second, UtcNow()) || !fs::exists(path, ignored)) {
    Invalidate(uri);
    CacheLog().Debug("Cache miss for key '{}'", key);
    return std::nullopt;
  }
  const auto file = indexed->second;
  CacheLog().Debug("Cache hit for key '{}', file {}", key, path.string());
  const auto record = Quorvel::Files::Read(path);
  auto body = Quorvel::Files::Read(BodyOf(path));
  auto entry = record && body ? Entry::FromRecord(*record, uri, *std::move(body)) : std::nullopt;
  if (!entry) {
    CacheLog().Warn("An error occurred reading a cache entry for key '{}' to the file system: {}", key,
                    "it is damaged");
    Invalidate(uri);
  } else if (UseLastAccessTime) {
    file->Time = UtcNow();
    fs::last_write_time(path, fs::file_time_type::clock::now(), ignored);
    files_.splice(files_.end(), files_, file);
  }
  return entry;
}

// The record goes first and comes last: it never stands beside another answer's body. Nothing waits for the
// disk, as the record tells whether a power cut left the body whole.
void HttpCache::Put(const std::string& uri, const Entry& entry) {
  if (!Init()) return;
  const std::string key = DigestOf(uri), record = entry.ToRecord(uri);
  if (const auto indexed = index_.find(key); indexed != index_.end()) Drop(indexed->second);
  const fs::path path = RecordOf(key);
  MakeFolder();  // the system may clear caches at any time
  auto written = Quorvel::Files::Write(BodyOf(path), entry.Response.Body, Readers::Owner, Flush::Later);
  if (written) written = Quorvel::Files::Write(path, record, Readers::Owner, Flush::Later);
  if (!written) {
    CacheLog().Warn("An error occurred writing a cache entry for key '{}' to the file system: {}", key,
                    written.error());
    std::error_code ignored;
    fs::remove(BodyOf(path), ignored);
    return;
  }
  CacheLog().Debug("Cache Put for key '{}', file {}", key, path.string());
  const auto length = static_cast<std::int64_t>(record.size() + entry.Response.Body.size());
  index_[key] = files_.insert(files_.end(), {key, UtcNow(), length});
  total_ += length;
}

void HttpCache::Invalidate(const std::string& uri) {
  if (!ContainsKey(uri)) return;
  const std::string key = DigestOf(uri);
  CacheLog().Debug("Cache invalidate for key '{}', file {}", key, RecordOf(key).string());
  Drop(index_.at(key));
}

void HttpCache::InvalidateAll() {
  if (!Init()) return;
  CacheLog().Debug("Cache Invalidate All");
  files_.clear();
  index_.clear();
  total_ = 0;
  std::error_code error;
  fs::remove_all(folder_, error);
  if (!error) error = MakeFolder();
  if (error)
    CacheLog().Warn("An error occurred invalidating all cache entries from the file system: {}",
                    error.message());
}

void HttpCache::Drop(Files::iterator file) {
  const fs::path path = RecordOf(file->Key);
  std::error_code ignored;
  fs::remove(path, ignored);
  fs::remove(BodyOf(path), ignored);
  total_ -= file->Length;
  index_.erase(file->Key);
  files_.erase(file);
}

bool HttpCache::ContainsKey(const std::string& uri) { return Init() && index_.contains(DigestOf(uri)); }

std::size_t HttpCache::Count() { return Init() ? files_.size() : 0; }

void HttpCache::Prune() {
  if (!Init()) return;
  CacheLog().Debug("Cache pruning starting on path {} with {} files.", folder_.string(), files_.size());
  for (const std::int64_t now = UtcNow(); !files_.empty(); Drop(files_.begin())) {
    const std::string name = RecordOf(files_.front().Key).string();
    if (limits_.MaxSize > 0 && files_.size() > limits_.MaxSize) {
      CacheLog().Debug("Cache over max entries ({} > {}), removing {}", files_.size(), limits_.MaxSize, name);
    } else if (limits_.MaxStorageBytes > 0 && total_ > limits_.MaxStorageBytes) {
      CacheLog().Debug("Cache over max storage ({} > {}), removing {}", total_, limits_.MaxStorageBytes,
                       name);
    } else if (IsExpired(files_.front(), now)) {
      CacheLog().Debug("Entry older than maxage {}, removing {}", DurationText(*limits_.MaxAge), name);
    } else {
      break;
    }
  }
  CacheLog().Debug("Cache pruning complete on path {} with {} files.", folder_.string(), files_.size());
  ResetPruneJob();
}

void HttpCache::ResetPruneJob() {
  if (stopPruning_) stopPruning_();
  stopPruning_ = executor_.PostAfter(limits_.PruneFrequency, [this] { Prune(); });
}

}  // namespace Kelvora
