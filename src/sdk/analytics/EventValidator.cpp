/*
 * Posts the encoded bytes of each observed event to a checking service and logs what it finds. The
 * constructor sets up the address and the log category before it subscribes to the events.
 * Validate then sends one request for each event, and its callback hands the findings in the
 * answer to WriteToLog.
 */
#include "sdk/analytics/EventValidator.h"

#include "base/Log.h"

namespace Kelvora {

struct ValidatorResult {
  std::string severity, message, validatorBundle, validatorName;
  std::vector<std::string> keys;
};
struct ValidatorResults {
  std::int32_t total = 0, infos = 0, errors = 0, warns = 0;
  std::vector<ValidatorResult> results;
};

namespace {

// Made at the first finding that is written, by which time the constructor has seen to the
// category.
const Logger& ValidatorLog() {
  static const Logger log(AnalyticsPrefs::ValidationLogCategory);
  return log;
}

void WriteToLog(const ValidatorResult& finding, std::string_view event) {
  const std::string line =
      fmt::format("Event Validation {}: {}\n{}", finding.severity, event, Quorvel::ToJson(finding).Write());
  // The words must match exactly; a finding with another severity isn't written.
  if (finding.severity == "Error") ValidatorLog().Error("{}", line);
  if (finding.severity == "Warn") ValidatorLog().Warn("{}", line);
  if (finding.severity == "Info") ValidatorLog().Info("{}", line);
  if (finding.severity == "Debug") ValidatorLog().Debug("{}", line);
}

}  // namespace

RECORD(ValidatorResult, severity, message, validatorBundle, validatorName, keys)
RECORD(ValidatorResults, total, infos, errors, warns, results)

EventValidator::EventValidator(AnalyticsService& analytics, Quorvel::IWeb& web, std::string sdkEndpointUri)
    : web_(web), address_(std::move(sdkEndpointUri) + "/event/validate") {
  const std::string category(AnalyticsPrefs::ValidationLogCategory);
  // A category that exists already keeps its level.
  if (!LoggerManager::Categories().contains(category)) LoggerManager::AddCategory(category, LogLevel::Debug);
  events_ = analytics.AddEventObserver([this](const SentEvent& event) { Validate(event); });
}

void EventValidator::Validate(const SentEvent& event) {
  Quorvel::WebRequest request{.Method = "POST",
                              .Address = address_,
                              .Headers = {{"Content-Type", fmt::format("x-kelvora-avro/{}", event.SchemaId)}},
                              .Body = event.Bytes,
                              .TimeoutSeconds = 60};
  // The callback holds the flag's shared_ptr instead of this, so the validator needn't be alive
  // any more when the answer comes.
  web_.Send(std::move(request), [sendWarning = sendWarning_,
                                 name = event.SchemaName](const Quorvel::WebAnswer& answer) {
    if (answer.Status < 200 || answer.Status >= 300) {
      // Answers of 500, 500, 200 and 500 warn at the first and the last, since a success sets the
      // flag again.
      if (std::exchange(*sendWarning, false))
        Quorvel::Log::Warning("Analytics event validation service is not responding: {}", answer.Status);
      return;
    }
    *sendWarning = true;
    const auto json = Quorvel::Json::Parse(answer.Body);
    if (!json) return;
    for (const ValidatorResult& finding : Quorvel::FromJson<ValidatorResults>(*json).results)
      WriteToLog(finding, name);
  });
}

}  // namespace Kelvora
