#pragma once

#include <cstdint>
#include <string>

#include "backend/CloudFrontRequest.h"
#include "base/Json.h"
#include "core/types/ErrorCodes.h"

namespace Quorvel {

enum class LambdaErrorType { Unknown, Error, Exception };

// The short code by which a player can tell the support what went wrong ("1-938"), and the text that explains
// it.
class ComposedErrorCode {
 public:
  static constexpr const char* UnreachableCodeLocTag = "generic_server_errorCode";
  static constexpr const char* UnreachableShortDescriptionLocTag = "generic_server_unreachable_title";
  static constexpr const char* UnreachableLongDescriptionLocTag = "generic_server_unreacheble_message";

  explicit ComposedErrorCode(const Json& error);  // as error handlers get it
  explicit ComposedErrorCode(const CloudFrontException& exception);
  explicit ComposedErrorCode(ErrorCodes errorCode);
  ComposedErrorCode(LambdaErrorType type, std::int64_t code) : errorType(type), errorCode(code) {}

  std::string ToString() const;
  // The term that explains this very code; "" when there is none in the current language.
  std::string GetDetailedDescription() const;
  std::string Localize(bool useLongDescription) const;

  LambdaErrorType errorType = LambdaErrorType::Unknown;
  std::int64_t errorCode = 0;  // of an exception: the HTTP status
};

}  // namespace Quorvel
