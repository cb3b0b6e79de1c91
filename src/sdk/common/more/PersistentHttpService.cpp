#include "sdk/common/more/PersistentHttpService.h"

#include "base/Clock.h"
#include "base/Files.h"
#include "sdk/common/Log.h"

namespace Kelvora {

std::string ToRecord(const HttpRequest& request) { return StoredFormOf(request).Write(); }

std::optional<HttpRequest> RequestFromRecord(std::string_view text) {
  const auto record = Quorvel::Json::Parse(text);
  return record ? RequestFromStoredForm(*record) : std::nullopt;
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
