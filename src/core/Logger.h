#pragma once

#include <atomic>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

#include "core/LogCode.h"
#include "core/LogInfo.h"

namespace Quorvel {

// Receives the records that the logger lets through; always on the main thread.
class ILogger {
 public:
  virtual ~ILogger() = default;
  virtual void Log(const LogInfo& record) = 0;
};

// How game code reports what support must find and count among the reports of players: each problem has its
// code. For the rest `Log::Error` and `Log::Warning` are right: our own mistakes and strange states, which
// only developers can mend. The logger listens to these, too: it turns every line of the log into a record,
// drops repeated noise and hands the rest to the sinks.
//
//   Logger::Log(LogCode::LevelConfigError, "unknown card type", "level 214, card 7");
namespace Logger {

// From any thread; never fails. The code decides the channel; most codes are errors.
void Log(LogCode code, std::string_view message, std::string_view details = {});
std::optional<LogSeverity> SeverityOf(LogCode code);  // none for codes that are plain errors

// Call once on the main thread, early: lines from before count as written on another thread. Tests may have
// none.
void Start(std::thread::id mainThread = std::this_thread::get_id());
bool IsMainThread();

// The sink first gets the last records, oldest first. Sinks stay for the rest of the process.
void AddLogger(std::shared_ptr<ILogger> logger);

inline std::atomic<bool> IgnoreWarnings = false;
inline std::atomic<bool> LogGlyphWarnings = false;  // about characters that no font has

inline constexpr std::size_t MaxMessagesToKeep = 100;
void TrimOldMessages();

// Gets every line of the engine's log from the first use of the logger on.
void EngineLog(std::string_view message, std::string_view stackTrace, LogSeverity type);

}  // namespace Logger
}  // namespace Quorvel
