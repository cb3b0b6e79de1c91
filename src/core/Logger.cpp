#include "core/Logger.h"

#include "base/Contains.h"
#include "base/Log.h"
#include "core/Assert.h"
#include "core/services/MainThreadDispatcher.h"

namespace Quorvel {
namespace {

constexpr std::size_t maxMessageLength = 200, maxSetAside = 10;

struct State {
  std::recursive_mutex Lock;  // of the list of sinks, while one is added
  std::vector<std::shared_ptr<ILogger>> Loggers;
  std::vector<std::shared_ptr<const LogInfo>> MessageHistory;  // oldest first
  bool IsAddingLogger = false;
  const ILogger* Hearing = nullptr;  // the sink that is being handed a record
  bool IsCatchingUp = false;
  // Each with the sink that wrote it.
  std::vector<std::pair<std::shared_ptr<const LogInfo>, const ILogger*>> SetAside;
  std::atomic<std::thread::id> MainThread;
  Subscription Capture = Log::Listen([](const LogLine& line) {
    Logger::EngineLog(line.Text, line.Stack, static_cast<LogSeverity>(line.Channel));
  });
};

State& GetState() {  // never destroyed: other threads may log until the very end
  static State& state = *new State;
  return state;
}

struct Flagged {
  explicit Flagged(bool& flag) : Flag(flag) { Flag = true; }
  ~Flagged() { Flag = false; }
  bool& Flag;
};

void Hand(ILogger& sink, const LogInfo& record) {
  struct Hearing {
    explicit Hearing(const ILogger& sink) { GetState().Hearing = &sink; }
    ~Hearing() { GetState().Hearing = nullptr; }
  } hearing(sink);
  sink.Log(record);
}

void DeliverToAll(const std::shared_ptr<const LogInfo>& record, const ILogger* writer) {
  State& state = GetState();
  if (!state.IsAddingLogger) {
    state.MessageHistory.push_back(record);
    Logger::TrimOldMessages();
  }
  std::erase(state.Loggers, nullptr);
  const auto loggers = state.Loggers;  // a sink may add another one
  for (const auto& logger : loggers) {
    if (logger.get() != writer) Hand(*logger, *record);
  }
}

void TryToDeliver(const std::shared_ptr<const LogInfo>& record, const ILogger* writer) {
  std::string failure;
  try {
    return DeliverToAll(record, writer);
  } catch (const std::exception& error) {
    failure = error.what();
  } catch (...) {
    failure = "unknown exception";
  }
  const LogInfo report("Exception in Logger.EngineLog: " + failure, "", LogSeverity::Error, true,
                       maxMessageLength);
  if (report.IgnoreLog) return;
  const auto loggers = GetState().Loggers;
  for (const auto& logger : loggers) {
    try {
      if (logger) Hand(*logger, report);
    } catch (...) {  // the sink that just failed may well fail again: the others still hear of it
    }
  }
}

// On the main thread only. What a sink writes meanwhile reaches the others afterwards; what is written then
// stays on the console, so that two sinks never answer each other for ever.
void Deliver(const std::shared_ptr<const LogInfo>& record) {
  State& state = GetState();
  if (state.Hearing) {
    if (!state.IsCatchingUp && state.SetAside.size() < maxSetAside)
      state.SetAside.emplace_back(record, state.Hearing);
    return;
  }
  TryToDeliver(record, nullptr);
  const Flagged catchingUp(state.IsCatchingUp);
  for (const auto& [later, writer] : std::exchange(state.SetAside, {})) TryToDeliver(later, writer);
}

}  // namespace

void Logger::Log(LogCode code, std::string_view message, std::string_view details) {
  GetState();
  const LogSeverity severity = SeverityOf(code).value_or(LogSeverity::Error);
  Log::Write(static_cast<LogChannel>(severity), fmt::format("[logCode:{}]:[logMessage:{}]:[logDetails:{}]",
                                                            Assertions::TextOf(code), message, details));
}

void Logger::Start(std::thread::id mainThread) { GetState().MainThread = mainThread; }

bool Logger::IsMainThread() {
  const std::thread::id mainThread = GetState().MainThread;
  if (mainThread != std::thread::id()) return mainThread == std::this_thread::get_id();
  thread_local bool isReporting = false;  // the report is a line of the log itself and comes back here
  if (!isReporting) {
    const Flagged reporting(isReporting);
    Assert::IsNotNull(static_cast<const void*>(nullptr), "mainThread != null");
  }
  return false;
}

void Logger::AddLogger(std::shared_ptr<ILogger> logger) {
  State& state = GetState();
  const std::lock_guard lock(state.Lock);
  Assert::IsFalse(Contains(state.Loggers, logger), "Loggers.Contains(logger)");
  if (logger) {
    const Flagged adding(state.IsAddingLogger);  // lines that the sink writes now stay out of the history
    const auto history = state.MessageHistory;   // a sink may write lines or add another one meanwhile
    for (const auto& record : history) logger->Log(*record);
  }
  state.Loggers.push_back(std::move(logger));
}

void Logger::TrimOldMessages() {
  auto& history = GetState().MessageHistory;
  if (history.size() > MaxMessagesToKeep)
    history.erase(history.begin(), history.end() - static_cast<std::ptrdiff_t>(MaxMessagesToKeep));
}

void Logger::EngineLog(std::string_view message, std::string_view stackTrace, LogSeverity type) {
  if (type == LogSeverity::Warning && IgnoreWarnings) return;
  const bool isMainThread = IsMainThread();
  const auto record =
      std::make_shared<const LogInfo>(message, stackTrace, type, isMainThread, maxMessageLength);
  if (record->IgnoreLog) return;
  if (isMainThread) {
    Deliver(record);
  } else if (IMainThreadDispatcher* dispatcher = Service<IMainThreadDispatcher>::Get()) {
    dispatcher->Enqueue([record] { Deliver(record); });
  }
}

}  // namespace Quorvel
