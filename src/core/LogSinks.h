#pragma once

#include <fstream>
#include <mutex>

#include "core/Logger.h"
#include "core/services/LogReceivers.h"

namespace Quorvel {

// Turns everything but plain messages into analytics events.
class LoggerAnalytics final : public ILogger {
 public:
  explicit LoggerAnalytics(IAnalyticsLog* analytics);
  void Log(const LogInfo& record) override;

 private:
  IAnalyticsLog* analytics_;
};

// Gives exceptions to the crash reporter as such, and all other records as lines that explain a later crash.
class LoggerCrashlytics final : public ILogger {
 public:
  explicit LoggerCrashlytics(ICrashReporter& reporter) : reporter_(reporter) {}
  void Log(const LogInfo& record) override;

 private:
  ICrashReporter& reporter_;
};

// Writes a text file in the persistent folder, which replaces the one of the last run. Lines may come from
// any thread.
class LoggerFile final : public ILogger {
 public:
  // Throws std::runtime_error when the file can't be opened.
  LoggerFile(const std::string& fileName, bool includeCallStacks);
  void Log(const LogInfo& record) override;
  void Log(std::string_view text);

 private:
  std::mutex locker_;
  std::ofstream logFileWriter_;
  bool includeCallStacks_;
};

}  // namespace Quorvel
