#pragma once

#include <optional>
#include <string>

#include "base/OrderedMap.h"
#include "core/services/Service.h"

namespace Quorvel {

// A record of the game's log on its way to analytics.
struct LogEvent {
  std::string Type;
  std::string Code;
  std::optional<std::string> Message;
  std::optional<std::string> Details;
  std::string Position;
  std::optional<bool> IsMainThread;
  std::string StackTrace;
};

class IAnalyticsLog {
 public:
  virtual ~IAnalyticsLog() = default;
  // Sends it at once.
  virtual void FireLogEvent(const LogEvent& event) = 0;
};

// The client of the service that collects crashes.
class ICrashReporter {
 public:
  virtual ~ICrashReporter() = default;
  virtual void Log(const std::string& line) = 0;
  // One that the program survived.
  virtual void RecordException(const std::string& message, const std::string& stackTrace,
                               const OrderedMap<std::string, std::string>& data) = 0;
};

}  // namespace Quorvel
