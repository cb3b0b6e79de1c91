#include "sdk/common/Log.h"

#include <fmt/chrono.h>

#include <mutex>
#include <optional>

#include "base/Clock.h"
#include "base/Log.h"
#include "sdk/common/Executor.h"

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

struct Levels {
  std::optional<LogLevel> Default;
  std::map<std::string, LogLevel, std::less<>> Categories;

  std::optional<LogLevel> Of(std::string_view category, std::string_view method) const {
    if (Categories.empty()) return Default;
    const auto own = Categories.find(fmt::format("{}.{}", category, method));
    if (own != Categories.end()) return own->second;
    for (std::string_view key = category;;) {
      if (const auto found = Categories.find(key); found != Categories.end()) return found->second;
      const std::size_t dot = key.rfind('.');
      if (dot == std::string_view::npos) return Default;
      key = key.substr(0, dot);
    }
  }
};

constexpr const char* allWriters = "";
thread_local int writing = 0;

struct Manager {
  std::recursive_mutex Lock;  // a writer may log
  std::map<std::string, Levels, std::less<>> LevelsOf{{allWriters, {LogLevel::Info, {}}}, {"Engine", {}}};
  std::map<std::string, std::shared_ptr<LogWriter>, std::less<>> Writers{
      {"Engine", std::make_shared<EngineLoggerWriter>()}};
  std::function<std::optional<LogInfo>(const LogInfo&)> Filter;
  bool IsChosen = false;
  int Disabled = 0;

  bool Wants(const std::string& writer, LogLevel level, std::string_view category,
             std::string_view method) const {
    const Levels& all = LevelsOf.at(allWriters);
    if (level >= *all.Of(category, method)) return true;
    const auto levels = LevelsOf.find(writer);
    const auto own = levels == LevelsOf.end() ? std::nullopt : levels->second.Of(category, method);
    return own && level >= *own;
  }
  Levels* Find(const std::string& writer);
};
Manager& TheManager() {  // never destroyed: lines are written until the very end
  static Manager& manager = *new Manager;
  return manager;
}

constexpr std::array levelNames{"TRACE", "DEBUG", "INFO", "WARN", "ERROR", "NONE"};

Levels* Manager::Find(const std::string& writer) {
  if (const auto found = LevelsOf.find(writer); found != LevelsOf.end()) return &found->second;
  static const Logger log("LoggerManager");
  log.Error("No ILogWriter with id '{}' exists!", writer);
  return nullptr;
}

}  // namespace

bool Logger::IsLevelEnabled(LogLevel level, std::string_view method) const {
  Manager& manager = TheManager();
  const std::lock_guard lock(manager.Lock);
  if (level == LogLevel::None || (manager.Disabled > 0 && category_.starts_with("Kelvora.CommonSdk.")))
    return false;
  return std::ranges::any_of(manager.Writers, [&](const auto& writer) {
    return manager.Wants(writer.first, level, category_, method);
  });
}

void Logger::Write(LogLevel level, const char* method, int line, std::string message) const {
  LogInfo info{Quorvel::Clock::UtcNow(), level, category_, std::move(message), method, line};
  Manager& manager = TheManager();
  const std::lock_guard lock(manager.Lock);
  const auto guarded = [](const auto& action) {
    try {
      action();
    } catch (...) {
      Quorvel::Log::Write(Quorvel::LogChannel::Error, MessageOf(std::current_exception()));
    }
  };
  std::optional<LogInfo> filtered = info;
  if (const auto filter = manager.Filter) guarded([&] { filtered = filter(info); });
  if (!filtered || filtered->Level == LogLevel::None) return;
  ++manager.Disabled, ++writing;
  for (const auto& [id, writer] : std::map(manager.Writers)) {
    if (manager.Wants(id, filtered->Level, category_, filtered->MethodName))
      guarded([&] { writer->Write(*filtered); });
  }
  --manager.Disabled, --writing;
}

LogLevel LoggerManager::DefaultLogLevel() {
  const std::lock_guard lock(TheManager().Lock);
  return *TheManager().LevelsOf.at(allWriters).Default;
}
void LoggerManager::SetDefaultLogLevel(LogLevel level, const std::string& writerId) {
  const std::lock_guard lock(TheManager().Lock);
  if (Levels* levels = TheManager().Find(writerId)) levels->Default = level;
  if (writerId == allWriters) TheManager().IsChosen = true;
}
void LoggerManager::SuggestDefaultLogLevel(LogLevel level) {
  const std::lock_guard lock(TheManager().Lock);
  if (!TheManager().IsChosen) TheManager().LevelsOf.at(allWriters).Default = level;
}
void LoggerManager::AddCategory(std::string prefix, LogLevel level, const std::string& writerId) {
  const std::lock_guard lock(TheManager().Lock);
  if (Levels* levels = TheManager().Find(writerId)) levels->Categories[std::move(prefix)] = level;
}
void LoggerManager::RemoveCategory(std::string_view prefix, const std::string& writerId) {
  const std::lock_guard lock(TheManager().Lock);
  const auto levels = TheManager().LevelsOf.find(writerId);
  if (levels == TheManager().LevelsOf.end()) return;
  auto& categories = levels->second.Categories;
  if (const auto found = categories.find(prefix); found != categories.end()) categories.erase(found);
}
void LoggerManager::ClearCategories() {
  const std::lock_guard lock(TheManager().Lock);
  for (auto& [id, levels] : TheManager().LevelsOf) levels.Categories.clear();
}
void LoggerManager::SetLogFilter(std::function<std::optional<LogInfo>(const LogInfo&)> filter) {
  const std::lock_guard lock(TheManager().Lock);
  TheManager().Filter = std::move(filter);
}
void LoggerManager::DisableLogging() {
  const std::lock_guard lock(TheManager().Lock);
  ++TheManager().Disabled;
}
void LoggerManager::EnableLogging() {
  const std::lock_guard lock(TheManager().Lock);
  TheManager().Disabled = std::max(TheManager().Disabled - 1, 0);
}
bool LoggerManager::IsWriting() { return writing > 0; }
void LoggerManager::AddWriter(std::string id, std::shared_ptr<LogWriter> writer) {
  const std::lock_guard lock(TheManager().Lock);
  if (!writer) return;
  TheManager().LevelsOf.try_emplace(id);
  TheManager().Writers[std::move(id)] = std::move(writer);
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
