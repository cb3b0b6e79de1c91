#include "analytics/LambdaAnalytics.h"

#include "analytics/AnalyticsDataDispatcher.h"
#include "analytics/backends/AnalyticsDataDispatcherAdjust.h"
#include "analytics/backends/AnalyticsDataDispatcherFirebase.h"
#include "analytics/records/AccountRecords.h"

namespace Quorvel {
namespace {

std::shared_ptr<AnalyticsLambdaData> RecordOf(const LambdaEvent& event) {
  auto data = std::make_shared<AnalyticsLambdaData>();
  data->SetARN(event.Arn);
  data->SetGUID(event.Guid);
  if (event.Success) data->SetSuccess(*event.Success);
  if (event.Error) data->SetError(*event.Error);
  return data;
}

}  // namespace

void LambdaAnalytics::FireLambdaStarted(const LambdaEvent& event) {
  analytics_.FireLambdaStarted(RecordOf(event));
}
void LambdaAnalytics::FireLambdaSkipped(const LambdaEvent& event) {
  analytics_.FireLambdaSkipped(RecordOf(event));
}
void LambdaAnalytics::FireLambdaEnded(const LambdaEvent& event) {
  analytics_.FireLambdaEnded(RecordOf(event));
}

void LambdaAnalytics::FireLambdaLog(const LambdaLogEvent& event) {
  auto data = std::make_shared<AnalyticsLambdaLogData>();
  data->SetType(event.Type);
  data->SetStackTrace(event.StackTrace);
  data->SetMessage(event.Message);
  data->SetARN(event.Arn);
  data->SetGUID(event.Guid);
  analytics_.FireLambdaLog(data);
}

bool LambdaAnalytics::LogTimeFor(LogCode code) {
  const bool isFirst = !AnalyticsDataDispatcher::LoggedTimestamps.contains(code);
  AnalyticsDataDispatcher::LogTimeFor(code);
  return isFirst;
}

std::optional<std::string> LambdaAnalytics::AdvertisingId() const { return AnalyticsDataDispatcher::AdId; }
std::optional<bool> LambdaAnalytics::LimitedAdTracking() const { return analytics_.LimitedAdTracking; }
std::optional<Json> LambdaAnalytics::AttributionData() const {
  return AnalyticsDataDispatcherAdjust::AdjustAttributionJson();
}
Json LambdaAnalytics::RemoteConfiguration() const {
  return AnalyticsDataDispatcherFirebase::FirebaseRemoteConfigJsonData();
}

}  // namespace Quorvel
