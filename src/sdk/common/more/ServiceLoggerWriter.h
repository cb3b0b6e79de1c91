#pragma once

#include <mutex>

#include "base/Log.h"
#include "sdk/common/Http.h"
#include "sdk/common/Log.h"
#include "sdk/common/MainThread.h"
#include "sdk/common/more/MemoryCache.h"
#include "sdk/common/Settings.h"

namespace Kelvora {

struct LogServiceSettings {
  std::string Endpoint;          // the whole address that takes the lines
  std::filesystem::path Folder;  // what isn't sent yet outlives the program here; "": it doesn't
  LogLevel MinLogLevel = LogLevel::Info;
  std::int32_t CacheSize = 100;      // different lines that wait; older ones are dropped
  std::int32_t HttpTimeout = 5'000;  // milliseconds, like all below
  std::int64_t RetryBackoff = 30'000;
  std::int64_t MinLatency = 100;  // after the last line
  std::int64_t MaxLatency = 250;  // after the first one
  bool EngineLogs = false;        // the program's own log, too

  static LogServiceSettings Create(const CommonSettings& common);
};

// Sends what is logged to a service, in batches. A line that comes again only counts. One batch is on its way
// at a time, and goes out again until the service has it.
//
//   LoggerManager::AddWriter(ServiceLoggerWriter::WriterId, std::make_shared<ServiceLoggerWriter>(
//       settings, http, main, context));
//
// It ends before `main` does.
class ServiceLoggerWriter : public LogWriter {
 public:
  static constexpr const char* WriterId = "Service";
  using ContextSource = std::function<Future<Quorvel::Json>()>;

  ServiceLoggerWriter(LogServiceSettings settings, HttpService http, MainThread& main, ContextSource context);
  ~ServiceLoggerWriter() override;
  void Write(const LogInfo& info) override;  // on any thread

 private:
  struct Line {
    std::string Guid;
    int Visits = 1;
    LogLevel Level = LogLevel::Info;
    std::string Category, Message, Context, Exception, Stack, Method, Path;
    int Number = 0;
    std::int64_t Time = 0;
  };
  struct Batch {
    Quorvel::Json Lines = Quorvel::Json::MakeList();
    std::filesystem::path Folder;  // "" while nothing of it is on the disk
  };
  static Quorvel::Json ToJson(const Line& line);
  static std::optional<Line> ReadLine(const std::filesystem::path& file);
  static Future<void> Submit(Executor& executor, LogServiceSettings settings, HttpService http,
                             ContextSource context, Quorvel::Json lines);

  // Where lines come in. Other threads may still hold it when the writer has gone.
  struct Inbox {
    std::mutex Lock;
    std::vector<Line> Lines;
    ServiceLoggerWriter* Writer;
    void Take(const LogInfo& info, std::string stack);
  };

  void TakeArrived();
  void Put(Line line);
  void ResetTimers();
  void StopTimers();
  void Check();
  void Send();
  void Restore();
  void Keep();
  void KeepLines(std::filesystem::path& folder, const Quorvel::Json& lines);
  Quorvel::Json Queued();
  void Run(std::int64_t milliseconds, std::function<void()>& stop, std::function<void()> action);

  const LogServiceSettings settings_;
  const HttpService http_;
  MainThread& main_;
  const ContextSource context_;
  std::shared_ptr<bool> alive_ = std::make_shared<bool>(true);
  const std::shared_ptr<Inbox> inbox_ = std::make_shared<Inbox>();

  MemoryCache<std::string, Line> queue_;
  std::filesystem::path folder_;  // of what is in the queue
  int pruned_ = 0;
  std::shared_ptr<Batch> sent_;  // until the service has it
  bool isAsked_ = false;         // lines came in the meantime
  std::function<void()> stopMin_, stopMax_, stopRetry_;
  Quorvel::Subscription paused_, engineLines_;
};

}  // namespace Kelvora
