#pragma once

#include <optional>
#include <string>

#include "base/Json.h"
#include "core/LogCode.h"
#include "core/services/Service.h"

namespace Quorvel {

// One call of a server function, as analytics hears of it.
struct LambdaEvent {
  std::string Arn;   // the function's path
  std::string Guid;  // of the call
  std::optional<bool> Success;
  std::optional<std::string> Error;
};

// A line of the server's log that came with an answer.
struct LambdaLogEvent {
  std::string Type;
  std::optional<std::string> StackTrace;
  std::string Message;
  std::string Arn, Guid;
};

// What the client of the server functions wants of analytics. All events are sent at once.
class ILambdaAnalytics {
 public:
  virtual ~ILambdaAnalytics() = default;
  virtual void FireLambdaStarted(const LambdaEvent& event) = 0;
  virtual void FireLambdaSkipped(const LambdaEvent& event) = 0;
  virtual void FireLambdaEnded(const LambdaEvent& event) = 0;
  virtual void FireLambdaLog(const LambdaLogEvent& event) = 0;

  // Notes that a line with this code was written now. True for the first one of this run.
  virtual bool LogTimeFor(LogCode code) = 0;

  // Sent along with each call.
  virtual std::optional<std::string> AdvertisingId() const = 0;
  virtual std::optional<bool> LimitedAdTracking() const = 0;
  virtual std::optional<Json> AttributionData() const = 0;
  virtual Json RemoteConfiguration() const = 0;  // an object, empty until it was fetched
};

}  // namespace Quorvel
