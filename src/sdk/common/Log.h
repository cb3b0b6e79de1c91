#pragma once

#include <fmt/format.h>

#include <cstdint>
#include <exception>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>

#include "base/OrderedMap.h"
#include "sdk/common/JsonForm.h"
#include "sdk/common/UUID.h"

namespace Kelvora {

enum class LogLevel { Trace, Debug, Info, Warn, Error, None };

struct LogInfo {
  std::int64_t Timestamp = 0;  // UTC milliseconds
  LogLevel Level = LogLevel::Info;
  std::string Category, MessageText;
  const char* MethodName = "";
  int LineNumber = 0;
  const char* Path = "";         // of the source file
  std::string LogContext;        // travels with the line
  std::exception_ptr Exception;  // what it is about
  UUID Id = UUID::CreateQuickly();

  std::string ToText() const { return Write({}).Write(); }
  Quorvel::Json Write(const Quorvel::JsonRules& rules) const;  // nothing reads it back
};

// What a line can carry besides its text.
struct LogDetails {
  std::exception_ptr Exception;
  std::string Context;
  bool StackTrace = false;  // where there is no exception: the functions that wrote the line
};
struct StackTraceException : std::runtime_error {
  explicit StackTraceException(std::string stack)
      : runtime_error("stack trace"), StackTrace(std::move(stack)) {}
  std::string StackTrace;
};
std::string StackOf(const std::exception_ptr& error);  // "" for exceptions of all other kinds

class LogWriter {
 public:
  virtual ~LogWriter() = default;
  virtual void Write(const LogInfo& info) = 0;
};

struct LogPlace {
  const char* MethodName;
  int LineNumber;
  const char* Path;
};
// The format of a message, with the place that writes it.
template <class... A>
struct LogFormat {
  template <class S>
  consteval LogFormat(const S& text, const char* method = __builtin_FUNCTION(), int line = __builtin_LINE(),
                      const char* path = __builtin_FILE())
      : Text(text), Place{method, line, path} {}
  fmt::format_string<A...> Text;
  LogPlace Place;
};

// One for each class, held in a static. Levels go by its category, which is the full name that the class is
// known by. The message is put together only when somebody reads it.
//
//   static const Logger log("Kelvora.CommonSdk.Http.CachedHttpService");
//   log.Debug("Cache hit for {}, expires in {} ms.", uri, left);
//   log.Log(LogLevel::Warn, {.Exception = error, .Context = orderId}, "The order waits.");
class Logger {
 public:
  constexpr explicit Logger(std::string_view category) : category_(category) {}

  template <class... A>
  void Trace(LogFormat<std::type_identity_t<A>...> format, A&&... arguments) const {
    Put(LogLevel::Trace, nullptr, format, arguments...);
  }
  template <class... A>
  void Debug(LogFormat<std::type_identity_t<A>...> format, A&&... arguments) const {
    Put(LogLevel::Debug, nullptr, format, arguments...);
  }
  template <class... A>
  void Info(LogFormat<std::type_identity_t<A>...> format, A&&... arguments) const {
    Put(LogLevel::Info, nullptr, format, arguments...);
  }
  template <class... A>
  void Warn(LogFormat<std::type_identity_t<A>...> format, A&&... arguments) const {
    Put(LogLevel::Warn, nullptr, format, arguments...);
  }
  template <class... A>
  void Error(LogFormat<std::type_identity_t<A>...> format, A&&... arguments) const {
    Put(LogLevel::Error, nullptr, format, arguments...);
  }
  template <class... A>
  void Log(LogLevel level, const LogDetails& details, LogFormat<std::type_identity_t<A>...> format,
           A&&... arguments) const {
    Put(level, &details, format, arguments...);
  }
  bool IsLevelEnabled(LogLevel level, std::string_view method = __builtin_FUNCTION()) const;

 private:
  template <class Format, class... A>
  void Put(LogLevel level, const LogDetails* details, const Format& format, A&... arguments) const {
    if (IsHeard(level, format.Place.MethodName))
      Write(level, details, format.Place, fmt::vformat(format.Text, fmt::make_format_args(arguments...)));
  }
  // Also by a filter, which may change the level.
  bool IsHeard(LogLevel level, std::string_view method) const;
  void Write(LogLevel level, const LogDetails* details, const LogPlace& place, std::string message) const;

  std::string_view category_;
};

// Who gets which lines. Levels hold for a category and all below it ("Kelvora.CommonSdk.Http"), or for one
// method of a class ("Kelvora.CommonSdk.Http.RetryHttpService.Send"); the longest one that fits counts, else
// the default. Those without a writer's id hold for all; a writer's own levels only give it more. Without a
// writer lines go to the program's log. What the common part logs while a line is written is dropped.
namespace LoggerManager {
LogLevel DefaultLogLevel();
void SetDefaultLogLevel(LogLevel level, const std::string& writerId = "");
void AddCategory(std::string prefix, LogLevel level, const std::string& writerId = "");
void RemoveCategory(std::string_view prefix, const std::string& writerId = "");
void ClearCategories();
using LogLevels = std::map<std::string, LogLevel, std::less<>>;
LogLevels Categories(const std::string& writerId = "");
// In the order in which they were added. One that throws doesn't disturb the others, nor whoever logs.
using LogWriters = Quorvel::OrderedMap<std::string, std::shared_ptr<LogWriter>>;
void AddWriter(const std::string& id, std::shared_ptr<LogWriter> writer);
std::shared_ptr<LogWriter> GetWriter(const std::string& id);
LogWriters Writers();
void RemoveWriter(const std::string& id);
void ClearWriters();
// Changes each line before it is written, its level included, or drops it.
void SetLogFilter(std::function<std::optional<LogInfo>(const LogInfo&)> filter);
// For lines that reach a writer by another way: as the filter leaves them, none when the writer gets none of
// this category and level.
std::optional<LogInfo> Accept(const std::string& writerId, const LogInfo& info);
// Silences the common part until as many calls of EnableLogging.
void DisableLogging();
void EnableLogging();
// Whether this thread is within a writer just now.
bool IsWriting();
}  // namespace LoggerManager

// "2026-05-01T10:00:00Z   WARN Kelvora.Auth.Login:12 message", and an exception with its type and stack in
// lines of its own. A format has six arguments: time, level, category, message, method and line.
constexpr std::string_view DefaultLogFormat = "{0:%Y-%m-%dT%H:%M:%S}Z {1:>6} {2}.{4}:{5} {3}";
std::string LineOf(const LogInfo& info, std::string_view format = DefaultLogFormat);

}  // namespace Kelvora

template <>
struct Quorvel::ValueTraits<Kelvora::LogInfo> : Kelvora::JsonFieldTraits<Kelvora::LogInfo> {};
