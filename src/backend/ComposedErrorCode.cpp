#include "backend/ComposedErrorCode.h"

#include "base/Text.h"
#include "core/extension/JsonExtension.h"
#include "core/extension/StringExtensions.h"
#include "engine/Engine.h"
#include "presentation/texts/LocalizationManager.h"

namespace Quorvel {

ComposedErrorCode::ComposedErrorCode(const Json& error)
    : ComposedErrorCode(Extension::GetErrorCode(error).value_or(ErrorCodes::genericPairsError)) {}
ComposedErrorCode::ComposedErrorCode(const CloudFrontException& exception)
    : ComposedErrorCode(LambdaErrorType::Exception, exception.ResponseCode) {}
ComposedErrorCode::ComposedErrorCode(ErrorCodes code)
    : ComposedErrorCode(LambdaErrorType::Error, static_cast<std::int64_t>(code)) {}

std::string ComposedErrorCode::ToString() const {
  return fmt::format("{}-{}", static_cast<int>(errorType), errorCode);
}

std::string ComposedErrorCode::GetDetailedDescription() const {
  if (errorType != LambdaErrorType::Error) return "";
  const std::string term = fmt::format("lambdaError{}", errorCode);
  const std::string text = Engine::Current().System<LocalizationManager>().GetTranslation(term);
  const bool hasText = !IsBlank(text);
  return hasText ? term : "";
}

std::string ComposedErrorCode::Localize(bool useLongDescription) const {
  std::string term = useLongDescription ? GetDetailedDescription() : UnreachableShortDescriptionLocTag;
  if (term.empty()) term = UnreachableLongDescriptionLocTag;
  return Translate(term) + "\n<size=75%>\n" +
         Extension::FormatWith(Translate(UnreachableCodeLocTag), ToString());
}

}  // namespace Quorvel
