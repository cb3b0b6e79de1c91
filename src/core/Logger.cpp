#include "core/Logger.h"

#include <thread>

#include "base/Log.h"
#include "core/Assert.h"
#include "core/services/MainThreadDispatcher.h"

namespace Quorvel {
namespace {

constexpr std::size_t maxMessageLength = 200;

struct State {
  std::recursive_mutex Lock;  // of the list of sinks, while one is added
  std::vector<std::shared_ptr<ILogger>> Loggers;
  std::vector<std::shared_ptr<const LogInfo>> MessageHistory;  // oldest first
  bool IsAddingLogger = false;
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

void DeliverToAll(const std::shared_ptr<const LogInfo>& record) {
  State& state = GetState();
  if (!state.IsAddingLogger) {
    state.MessageHistory.push_back(record);
    Logger::TrimOldMessages();
  }
  std::erase(state.Loggers, nullptr);
  const auto loggers = state.Loggers;  // a sink may add another one
  for (const auto& logger : loggers) logger->Log(*record);
}

// On the main thread only.
void Deliver(const std::shared_ptr<const LogInfo>& record) {
  std::string failure;
  try {
    return DeliverToAll(record);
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
      if (logger) logger->Log(report);
    } catch (...) {  // the sink that just failed may well fail again: the others still hear of it
    }
  }
}

}  // namespace

void Logger::Log(LogCode code, std::string_view message, std::string_view details) {
  GetState();
  const LogSeverity severity = SeverityOf(code).value_or(LogSeverity::Error);
  Log::Write(static_cast<LogChannel>(severity), fmt::format("[logCode:{}]:[logMessage:{}]:[logDetails:{}]",
                                                            Assertions::TextOf(code), message, details));
}

void Logger::Start() { GetState().MainThread = std::this_thread::get_id(); }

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
  Assert::IsFalse(std::ranges::count(state.Loggers, logger) > 0, "Loggers.Contains(logger)");
  if (logger) {
    const Flagged adding(state.IsAddingLogger);  // lines that the sink writes now stay out of the history
    for (const auto& record : state.MessageHistory) logger->Log(*record);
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
