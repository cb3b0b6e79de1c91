/*
 * Passes finished records on to analytics, a crash reporter and a text file. The logger calls Log
 * on each sink on the main thread, and each sink decides for itself what to take and how much of
 * the record to send. The sinks share no state; the file alone has a lock, since its text overload
 * can also be called directly from other threads.
 */
#include "core/LogSinks.h"

#include "base/Files.h"
#include "base/Log.h"
#include "core/Assert.h"

namespace Quorvel {
namespace {

// Crash reports of the system come whole in the message.
std::string StackTraceOf(const LogInfo& record) {
  return record.LogCode == LogCode::IOSCrashReport ? record.Message.value_or("")
                                                   : record.GetFormattedCallstack();
}

}  // namespace

// The pointer is not owned and must outlive the sink. Log tests it again before use.
LoggerAnalytics::LoggerAnalytics(IAnalyticsLog* analytics) : analytics_(analytics) {
  Assert::IsTrue(analytics != nullptr, "analytics != null");
}

void LoggerAnalytics::Log(const LogInfo& record) {
  if (!analytics_ || record.IgnoreLog || record.Type == LogSeverity::Log) return;
  // What goes wrong on the way of events must not make further ones.
  if (record.PlainMessage.contains(" Kelvora.AnalyticsSdk.")) return;
  analytics_->FireLogEvent({.Type = Assertions::TextOf(record.Type),
                            .Code = Assertions::TextOf(record.LogCode),
                            .Message = record.TruncatedMessage(),
                            .Details = record.TruncatedDetails(),
                            .Position = record.Position(),
                            .IsMainThread = record.CameFromMainThread,
                            .StackTrace = StackTraceOf(record)});
}

// Exceptions carry the message without the cut to 100 characters that analytics events get.
void LoggerCrashlytics::Log(const LogInfo& record) {
  if (record.Type != LogSeverity::Exception) return reporter_.Log(record.ToString());
  reporter_.RecordException(record.Message.value_or(""), StackTraceOf(record),
                            {{"Type", Assertions::TextOf(record.Type)},
                             {"Code", Assertions::TextOf(record.LogCode)},
                             {"Details", record.Details.value_or("")},
                             {"Position", record.Position()},
                             {"IsMainThread", Assertions::TextOf(record.CameFromMainThread)}});
}

LoggerFile::LoggerFile(const std::string& fileName, bool includeCallStacks)
    : includeCallStacks_(includeCallStacks) {
  const std::filesystem::path path = Files::PersistentFolder() / fileName;
  Log::Message("Initialising file logging to {}", path.string());
  // Binary mode keeps '\n' as one byte on each platform. The folder must exist already, as open
  // creates no directories.
  logFileWriter_.open(path, std::ios::binary | std::ios::trunc);
  if (!logFileWriter_) throw std::runtime_error("cannot open " + path.string());
}

void LoggerFile::Log(const LogInfo& record) {
  const LogStackFrame* frame = record.GetFirstRelevantStackFrame();
  std::string text =
      fmt::format("{}: [{}] - {}", Assertions::TextOf(record.Type),
                  frame ? ":" + Assertions::TextOf(frame->IsRelevant) : "", record.PlainMessage);
  // The stack text ends with its own newline, so a blank line follows each entry that has frames.
  if (includeCallStacks_) text += "\n" + record.GetFormattedCallstack();
  Log(text);
}

void LoggerFile::Log(std::string_view text) {
  const std::lock_guard lock(locker_);
  // Flushed line by line, so that a crash of the game loses nothing already written.
  logFileWriter_ << text << '\n' << std::flush;
}

}  // namespace Quorvel
