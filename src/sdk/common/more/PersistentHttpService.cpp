#include "sdk/common/more/PersistentHttpService.h"

#include "base/Base64.h"
#include "base/Clock.h"
#include "base/Files.h"
#include "sdk/common/Log.h"

namespace Kelvora {

using Quorvel::Json;

std::string ToRecord(HttpRequest request) {
  for (const char* secret : {"Authorization", "Cookie", "x-api-key"}) request.Headers.erase(secret);
  Json headers = Json::MakeObject(), record = Json::MakeObject();
  for (const auto& [name, value] : request.Headers) headers.Set(name, value);
  record.Set("Method", static_cast<int>(request.Method));
  record.Set("Uri", request.Uri);
  record.Set("Timeout", request.Timeout ? Json(*request.Timeout) : Json());
  record.Set("IgnoreNetworkState", request.IgnoreNetworkState);
  record.Set("LoggingDisabled", request.LoggingDisabled);
  record.Set("Headers", headers);
  record.Set("Body", request.Body.empty() ? Json() : Json(Quorvel::Base64::Encode(request.Body)));
  return record.Write();
}

std::optional<HttpRequest> RequestFromRecord(std::string_view text) {
  const auto parsed = Json::Parse(text);
  if (!parsed) return std::nullopt;
  const Json& record = *parsed;
  const std::int64_t method = record["Method"].Int(-1);
  const auto body = Quorvel::Base64::Decode(record["Body"].Text());
  if (method < 0 || method > static_cast<int>(HttpRequestMethod::HEAD) || record["Uri"].Text().empty() ||
      !body)
    return std::nullopt;
  HttpRequest request{.Method = static_cast<HttpRequestMethod>(method),
                      .Uri = record["Uri"].Text(),
                      .Headers = {},
                      .Body = *body,
                      .Timeout = {},
                      .IgnoreNetworkState = record["IgnoreNetworkState"].Bool(),
                      .LoggingDisabled = record["LoggingDisabled"].Bool()};
  if (record["Timeout"].IsInt()) request.Timeout = static_cast<int>(record["Timeout"].Int());
  for (const auto& header : record["Headers"].Members()) request.Headers[header.Key] = header.Value.Text();
  return request;
}

namespace {

namespace fs = std::filesystem;

const Logger& QueueLog() {
  static const Logger log("Kelvora.CommonSdk.Http.PersistentHttpService");
  return log;
}

// The time in steps of 100 ns since the year 1: names in their order are requests in theirs.
fs::path NewFile(const fs::path& folder) {
  std::int64_t ticks = (Quorvel::Clock::UtcNow() + 62'135'596'800'000) * 10'000;
  std::error_code ignored;
  while (fs::exists(folder / std::to_string(ticks), ignored)) ++ticks;
  return folder / std::to_string(ticks);
}

// A request that was cut off stays, as the end of the program does that.
void RemoveWhenDone(const Future<HttpResponse>& answer, const fs::path& file) {
  const auto remove = [file] {
    std::error_code ignored;
    fs::remove(file, ignored);
  };
  static_cast<void>(answer.Then(remove).Catch([remove](const Error& error) {
    if (!IsCancelled(error)) remove();
  }));
}

void SendWhatIsLeft(const HttpService& inner, const fs::path& folder) {
  std::vector<fs::path> files;
  std::error_code error;
  for (fs::directory_iterator at(folder, error), end; !error && at != end; at.increment(error)) {
    const std::string name = at->path().filename().string();
    std::error_code ignored;
    if (std::ranges::all_of(name, [](char c) { return c >= '0' && c <= '9'; })) files.push_back(at->path());
    if (name.ends_with(".new")) fs::remove(at->path(), ignored);  // the program was killed while it wrote
  }
  std::ranges::sort(files);
  for (const fs::path& file : files) {
    const auto record = Quorvel::Files::Read(file);
    if (auto request = record ? RequestFromRecord(*record) : std::nullopt) {
      RemoveWhenDone(inner(*std::move(request)), file);
    } else {
      QueueLog().Error("A stored request can't be read and is set aside as {}",
                       Quorvel::Files::KeepDamaged(file).string());
    }
  }
}

}  // namespace

HttpService PersistentHttpService(Executor& executor, HttpService inner, fs::path folder) {
  std::error_code error;
  if (fs::create_directories(folder, error)) fs::permissions(folder, fs::perms::owner_all, error);
  if (error) {
    QueueLog().Error("Could not create queue directory, http request persistence will be disabled! {}",
                     error.message());
    return inner;
  }
  SendWhatIsLeft(inner, folder);
  return [&executor, inner = std::move(inner), folder = std::move(folder)](HttpRequest request) {
    const fs::path file = NewFile(folder);
    if (const auto written = Quorvel::Files::Write(file, ToRecord(request), Quorvel::Files::Readers::Owner);
        !written) {
      return FailedFuture<HttpResponse>(executor,
                                        std::make_exception_ptr(HttpServiceException(written.error())));
    }
    const Future<HttpResponse> answer = inner(std::move(request));
    RemoveWhenDone(answer, file);
    return answer;
  };
}

}  // namespace Kelvora
