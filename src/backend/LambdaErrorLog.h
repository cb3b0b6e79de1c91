#pragma once

#include <optional>
#include <string>

#include "backend/CloudFrontRequest.h"
#include "base/Json.h"

namespace Quorvel::LambdaErrorLog {

// Each writes one line to the game's log under the code that fits, and gives the message. The line has code,
// status and function; what else an answer says may be about the player. What happens to everybody at once,
// like a lost network, is written once a run. Refusals get the member "_lambda" with the function's path.
std::optional<std::string> LogUnhandledError(Json& error, const std::string& functionPath);
std::optional<std::string> LogHandledError(Json& error, const std::string& functionPath);
std::string LogException(const CloudFrontException& exception, const std::string& functionPath);

// Whether the failure means that the servers can't be reached, rather than that they are in trouble.
bool IsUnreachable(const CloudFrontException& exception);

}  // namespace Quorvel::LambdaErrorLog
