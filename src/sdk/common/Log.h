#pragma once

#include <fmt/format.h>

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace Kelvora {

enum class LogLevel { Trace, Debug, Info, Warn, Error, None };

struct LogInfo {
  std::int64_t Timestamp = 0;  // UTC milliseconds
  LogLevel Level = LogLevel::Info;
  std::string_view Category;
  std::string MessageText;
  const char* MethodName = "";
  int LineNumber = 0;
};

class LogWriter {
 public:
  virtual ~LogWriter() = default;
  virtual void Write(const LogInfo& info) = 0;
};

// The format of a message, with the place that writes it.
template <class... A>
struct LogFormat {
  template <class S>
  consteval LogFormat(const S& text, const char* method = __builtin_FUNCTION(), int line = __builtin_LINE())
      : Text(text), MethodName(method), LineNumber(line) {}
  fmt::format_string<A...> Text;
  const char* MethodName;
  int LineNumber;
};

// One for each class, held in a static. Levels go by its category, which is the full name that the class is
// known by. The message is put together only when somebody reads it.
//
//   static const Logger log("Kelvora.CommonSdk.Http.CachedHttpService");
//   log.Debug("Cache hit for {}, expires in {} ms.", uri, left);
class Logger {
 public:
  constexpr explicit Logger(std::string_view category) : category_(category) {}

  template <class... A>
  void Trace(LogFormat<std::type_identity_t<A>...> format, A&&... arguments) const {
    Log(LogLevel::Trace, format, arguments...);
  }
  template <class... A>
  void Debug(LogFormat<std::type_identity_t<A>...> format, A&&... arguments) const {
    Log(LogLevel::Debug, format, arguments...);
  }
  template <class... A>
  void Info(LogFormat<std::type_identity_t<A>...> format, A&&... arguments) const {
    Log(LogLevel::Info, format, arguments...);
  }
  template <class... A>
  void Warn(LogFormat<std::type_identity_t<A>...> format, A&&... arguments) const {
    Log(LogLevel::Warn, format, arguments...);
  }
  template <class... A>
  void Error(LogFormat<std::type_identity_t<A>...> format, A&&... arguments) const {
    Log(LogLevel::Error, format, arguments...);
  }
  bool IsLevelEnabled(LogLevel level, std::string_view method = __builtin_FUNCTION()) const;

 private:
  template <class Format, class... A>
  void Log(LogLevel level, const Format& format, A&... arguments) const {
    if (IsLevelEnabled(level, format.MethodName))
      Write(level, format.MethodName, format.LineNumber,
            fmt::vformat(format.Text, fmt::make_format_args(arguments...)));
  }
  void Write(LogLevel level, const char* method, int line, std::string message) const;

  std::string_view category_;
};

// Who gets which lines. Levels hold for a category and all below it ("Kelvora.CommonSdk.Http"), or for one
// method of a class ("Kelvora.CommonSdk.Http.RetryHttpService.Send"); the longest one that fits counts, else
// the default. Those without a writer's id hold for all; a writer's own levels only give it more. Without a
// writer lines go to the program's log. What the common part logs while a line is written is dropped.
namespace LoggerManager {
LogLevel DefaultLogLevel();
void SetDefaultLogLevel(LogLevel level, const std::string& writerId = "");
// Settings that are read later don't overrule somebody's explicit choice.
void SuggestDefaultLogLevel(LogLevel level);
void AddCategory(std::string prefix, LogLevel level, const std::string& writerId = "");
void RemoveCategory(std::string_view prefix, const std::string& writerId = "");
void ClearCategories();
// One that throws doesn't disturb the others, nor whoever logs.
void AddWriter(std::string id, std::shared_ptr<LogWriter> writer);
void RemoveWriter(std::string_view id);
// Changes each line before it is written, or drops it.
void SetLogFilter(std::function<std::optional<LogInfo>(const LogInfo&)> filter);
// Silences the common part until as many calls of EnableLogging.
void DisableLogging();
void EnableLogging();
// Whether this thread is within a writer just now.
bool IsWriting();
}  // namespace LoggerManager

// "2026-05-01T10:00:00Z   WARN Kelvora.Auth.Login:12 message"
std::string LineOf(const LogInfo& info);

}  // namespace Kelvora
