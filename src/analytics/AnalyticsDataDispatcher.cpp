#include "analytics/AnalyticsDataDispatcher.h"

#include <mutex>

#include "analytics/records/AccountRecords.h"
#include "analytics/records/GameRecords.h"
#include "core/DateTime.h"
#include "core/extension/DateTimeExtension.h"
#include "core/LogSinks.h"

namespace Quorvel {
namespace {

// Log sinks stay for good, dispatchers don't.
class CurrentDispatcher final : public IAnalyticsLog {
 public:
  void FireLogEvent(const LogEvent& event) override {
    if (auto* current = Service<IAnalyticsLog>::Get()) current->FireLogEvent(event);
  }
};

void ListenToTheLog() {
  static CurrentDispatcher current;
  static std::once_flag once;
  std::call_once(once, [] { Logger::AddLogger(std::make_shared<LoggerAnalytics>(&current)); });
}

}  // namespace

COMPONENT(AnalyticsDataDispatcher, Component, FIELDS())

void AnalyticsDataDispatcher::OnWake() {
  Quorvel::FireStateChanged("AnalyticsDataDispatcher", InitializationState::Awakening);
  Quorvel::FireStateChanged("AnalyticsDataDispatcher", InitializationState::Awakened);
}

Routine AnalyticsDataDispatcher::Start() {
  Quorvel::FireStateChanged("AnalyticsDataDispatcher", InitializationState::Starting);
  ListenToTheLog();
  co_yield {};
  Quorvel::FireStateChanged("AnalyticsDataDispatcher", InitializationState::Started);
}

Routine AnalyticsDataDispatcher::LateStart() { co_return; }

void AnalyticsDataDispatcher::Init() { ::Quorvel::Log::Message("Data Framework initialized!"); }

void AnalyticsDataDispatcher::OnFocus(bool hasFocus) {
  auto data = std::make_shared<AnalyticsFocusData>();
  data->SetIsFocused(hasFocus);
  FireApplicationFocused(data);
}

void AnalyticsDataDispatcher::FireLogEvent(const std::shared_ptr<AnalyticsLogData>& data,
                                           AnalyticsFireMode mode) {
  if (data->Type() != "Warning" && !data->Position().value_or("").starts_with("Quorvel.AdMob")) {
    FireCachedLevelEvents();
    FireCachedGeneralEvents();
  }
  FireLog(data, mode);
}

void AnalyticsDataDispatcher::FireLogEvent(const LogEvent& event) {
  auto data = std::make_shared<AnalyticsLogData>();
  data->SetType(event.Type);
  data->SetCode(event.Code);
  data->SetStackTrace(event.StackTrace);
  data->SetMessage(event.Message);
  data->SetDetails(event.Details);
  data->SetPosition(event.Position);
  data->SetIsMainThread(event.IsMainThread);
  FireLogEvent(data, AnalyticsFireMode::Instant);
}

void AnalyticsDataDispatcher::FireStateChanged(std::string_view object, InitializationState state,
                                               const OrderedMap<std::string, std::string>& customData) {
  auto data = std::make_shared<AnalyticsInitializationStateData>();
  data->SetObject(std::string(object));
  data->SetState(state);
  data->SetTimestamp(Extension::ToAnalyticsDateString(UtcNow()));
  if (!customData.empty()) data->AddAnalyticsData(customData, "customData");
  FireInitializationStateChanged(data);
}

std::uint64_t AnalyticsDataDispatcher::StartRecordingLoadingTime(std::string_view) { return 0; }
void AnalyticsDataDispatcher::StopRecordingLoadingTime(std::uint64_t) {}

void AnalyticsDataDispatcher::LogTimeFor(LogCode code) {
  LoggedTimestamps[code] = Extension::ToUnixMS(UtcNow());
}

}  // namespace Quorvel
