#include "sdk/common/Log.h"

#include <fmt/chrono.h>

#include <mutex>
#include <optional>

#include "base/Clock.h"
#include "base/Log.h"

namespace Kelvora {
namespace {

// The program's log goes by the line alone: it gets no call stack.
struct EngineLoggerWriter : LogWriter {
  void Write(const LogInfo& info) override {
    using Quorvel::LogChannel;
    const LogChannel channel = info.Level == LogLevel::Error  ? LogChannel::Error
                               : info.Level == LogLevel::Warn ? LogChannel::Warning
                                                              : LogChannel::Message;
    Quorvel::Log::Write(channel, LineOf(info));
  }
};

struct Manager {
  std::recursive_mutex Lock;  // a writer may log
  std::map<std::string, LogLevel, std::less<>> Categories;
  std::map<std::string, std::shared_ptr<LogWriter>, std::less<>> Writers{
      {"Engine", std::make_shared<EngineLoggerWriter>()}};
  LogLevel Default = LogLevel::Info;
  bool IsChosen = false;

  LogLevel LevelOf(std::string_view category) const {
    for (std::string_view key = category;;) {
      if (const auto found = Categories.find(key); found != Categories.end()) return found->second;
      const std::size_t dot = key.rfind('.');
      if (dot == std::string_view::npos) return Default;
      key = key.substr(0, dot);
    }
  }
};
Manager& TheManager() {  // never destroyed: lines are written until the very end
  static Manager& manager = *new Manager;
  return manager;
}

constexpr std::array levelNames{"TRACE", "DEBUG", "INFO", "WARN", "ERROR", "NONE"};

}  // namespace

bool Logger::IsLevelEnabled(LogLevel level) const {
  Manager& manager = TheManager();
  const std::lock_guard lock(manager.Lock);
  return level != LogLevel::None && level >= manager.LevelOf(category_) && !manager.Writers.empty();
}

void Logger::Write(LogLevel level, const char* method, int line, std::string message) const {
  const LogInfo info{Quorvel::Clock::UtcNow(), level, category_, std::move(message), method, line};
  Manager& manager = TheManager();
  const std::lock_guard lock(manager.Lock);
  for (const auto& [id, writer] : std::map(manager.Writers)) writer->Write(info);
}

LogLevel LoggerManager::DefaultLogLevel() { return TheManager().Default; }
void LoggerManager::SetDefaultLogLevel(LogLevel level) {
  const std::lock_guard lock(TheManager().Lock);
  TheManager().Default = level;
  TheManager().IsChosen = true;
}
void LoggerManager::SuggestDefaultLogLevel(LogLevel level) {
  const std::lock_guard lock(TheManager().Lock);
  if (!TheManager().IsChosen) TheManager().Default = level;
}
void LoggerManager::AddCategory(std::string prefix, LogLevel level) {
  const std::lock_guard lock(TheManager().Lock);
  TheManager().Categories[std::move(prefix)] = level;
}
void LoggerManager::RemoveCategory(std::string_view prefix) {
  const std::lock_guard lock(TheManager().Lock);
  if (const auto found = TheManager().Categories.find(prefix); found != TheManager().Categories.end())
    TheManager().Categories.erase(found);
}
void LoggerManager::ClearCategories() {
  const std::lock_guard lock(TheManager().Lock);
  TheManager().Categories.clear();
}
void LoggerManager::AddWriter(std::string id, std::shared_ptr<LogWriter> writer) {
  const std::lock_guard lock(TheManager().Lock);
  if (writer) TheManager().Writers[std::move(id)] = std::move(writer);
}
void LoggerManager::RemoveWriter(std::string_view id) {
  const std::lock_guard lock(TheManager().Lock);
  if (const auto found = TheManager().Writers.find(id); found != TheManager().Writers.end())
    TheManager().Writers.erase(found);
}

std::string LineOf(const LogInfo& info) {
  const std::chrono::sys_time moment{std::chrono::milliseconds(info.Timestamp)};
  return fmt::format("{:%Y-%m-%dT%H:%M:%S}Z {:>6} {}.{}:{} {}",
                     std::chrono::floor<std::chrono::seconds>(moment),
                     levelNames[static_cast<std::size_t>(info.Level)], info.Category, info.MethodName,
                     info.LineNumber, info.MessageText);
}

}  // namespace Kelvora
