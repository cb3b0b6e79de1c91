#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "base/Json.h"

namespace Quorvel {

// A line of the servers' log that comes back with an answer. It goes into the game's log and to analytics.
struct BackendLog {
  enum class LogLevel { Verbose, Warning, Error };

  Json log;  // whatever was logged
  std::string logLevel;
  std::optional<std::string> captureTrace;

  // A line of an unknown level is dropped.
  void Log(std::string_view arn, std::string_view guid) const;
};

}  // namespace Quorvel
