#include "backend/LambdaErrorLog.h"

#include "base/Text.h"
#include "core/Logger.h"
#include "core/services/LambdaAnalytics.h"

namespace Quorvel {
namespace {

constexpr std::string_view slowDatabase = "System.Exception: 200:Request timeout";

struct Kind {
  LogCode Code;
  bool IsWrittenOnce = false;
};

std::optional<std::string> TextOf(const Json& error, std::string_view member) {
  const Json* text = error.Find(member);
  return text && text->IsText() ? std::optional(text->Text()) : std::nullopt;
}

bool MayWrite(const Kind& kind) {
  ILambdaAnalytics* analytics = kind.IsWrittenOnce ? Service<ILambdaAnalytics>::Get() : nullptr;
  return !analytics || analytics->LogTimeFor(kind.Code);
}

void Write(const Kind& kind, Json& error, const std::string& functionPath,
           std::string_view message = "refused") {
  if (!MayWrite(kind)) return;
  if (error.IsObject()) error.Set("_lambda", functionPath);
  Json details;
  details.Set("_lambda", functionPath);
  if (const auto code = TextOf(error, "code")) details.Set("code", code->substr(0, 100));
  if (error["identifier"].IsInt()) details.Set("identifier", error["identifier"]);
  Logger::Log(kind.Code, message, details.Write());
}

Kind KindOfUnhandled(std::string_view code) {
  if (code == "functionTimedOutError") return {LogCode::LambdaTimeOutError, true};
  if (code == "InternalServerError") return {LogCode::LambdaServerError};
  if (code == "ValidationException") return {LogCode::DynamoDBValidationError};
  if (code == "outOfSyncError") return {LogCode::LambdaOutOfSyncError};
  if (code == "updateVersionError") return {LogCode::LambdaUpdateVersionError};
  return {LogCode::LambdaUnhandledError};
}

bool IsTimeout(const CloudFrontException& exception) { return exception.Message.contains("Request timeout"); }

Kind KindOf(const CloudFrontException& exception) {
  if (IsTimeout(exception)) return {LogCode::LambdaTimeOutError, true};
  switch (exception.ResponseCode) {
    case 0:
    case 100:
    case 200:
      return {LogCode::HttpError, true};
    case 500:
    case 502:
      return {LogCode::LambdaServerError};
    default:
      return {LogCode::LambdaException};
  }
}

}  // namespace

std::optional<std::string> LambdaErrorLog::LogUnhandledError(Json& error, const std::string& functionPath) {
  auto message = TextOf(error, "message");
  const std::string code = TextOf(error, "code").value_or("");
  const bool hasCode = !IsBlank(code);
  const bool isSlowDatabase = !hasCode && message && message->contains(slowDatabase);
  if (isSlowDatabase) message = slowDatabase;
  Write(KindOfUnhandled(code), error, functionPath, isSlowDatabase ? slowDatabase : "refused");
  return message;
}

std::optional<std::string> LambdaErrorLog::LogHandledError(Json& error, const std::string& functionPath) {
  const std::int64_t identifier = error["identifier"].IsInt() ? error["identifier"].Int() : -1;
  const std::int64_t group = identifier / 100;
  const LogCode code = group == 5   ? LogCode::ReceiptValidationError
                       : group == 7 ? LogCode::ClientOutOfSyncError
                                    : LogCode::LambdaHandledError;
  Write({code}, error, functionPath);
  return TextOf(error, "message");
}

std::string LambdaErrorLog::LogException(const CloudFrontException& exception,
                                         const std::string& functionPath) {
  const Kind kind = KindOf(exception);
  if (MayWrite(kind)) {
    Json details;
    details.Set("_lambda", functionPath);
    details.Set("responseCode", exception.ResponseCode);
    Logger::Log(kind.Code, exception.Message, details.Write());
  }
  return exception.Message;
}

bool LambdaErrorLog::IsUnreachable(const CloudFrontException& exception) {
  return IsTimeout(exception) || exception.ResponseCode == 0;
}

}  // namespace Quorvel
