#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/LogCode.h"

namespace Quorvel {

// One line of a call stack: "Quorvel.Board:TryPlayCard".
struct LogStackFrame {
  explicit LogStackFrame(std::string rawData);
  std::string RawData;
  bool IsRelevant;  // the game's own code
  bool IsHidden;    // the logging machinery itself
};

// A line of the engine's log, taken apart.
class LogInfo {
 public:
  static constexpr std::size_t MaxStackFrames = 5;
  static constexpr int MaxMessageLength = 100;
  static constexpr int MaxDetailsLength = 100;

  // Messages longer than the given length are cut. Without a stack text the current stack is taken.
  // Classifying remembers the line, as some kinds pass only once in a process.
  LogInfo(std::string_view message, std::string_view stackTrace, LogSeverity type, bool cameFromMainThread,
          std::size_t maxMessageLength);

  bool CameFromMainThread = false;
  LogSeverity Type = LogSeverity::Log;
  ::Quorvel::LogCode LogCode = ::Quorvel::LogCode::None;
  bool IgnoreLog = false;  // repeated noise, not passed on
  std::string PlainMessage;
  std::string EngineCallStack;
  std::vector<LogStackFrame> Callstack;
  std::optional<std::string> Message, Details;  // absent for lines that pass only once

  // The frame that best names the caller.
  const LogStackFrame* GetFirstRelevantStackFrame() const;
  std::string Position() const;
  std::string GetFormattedCallstack() const;
  std::optional<std::string> TruncatedMessage() const;
  std::optional<std::string> TruncatedDetails() const;
  std::string ToString() const;

 private:
  void Classify();
  bool ReadLogFormat();
  void ClassifyAs(::Quorvel::LogCode code);
  void SetCode(::Quorvel::LogCode code);
  void PassOnce(const std::string& key);
};

// What the classification cannot know by itself. The game tells it when its analytics begin.
struct LogNoise {
  std::string MessageServiceHost;  // lines that name it come from sending analytics
  std::string PackageIdentifier;   // of the released application
  static void Set(LogNoise noise);
};

}  // namespace Quorvel
