#pragma once

#include "core/services/LambdaAnalytics.h"

namespace Quorvel {

class AnalyticsDataDispatcher;

// Turns what the client of the servers reports into events.
class LambdaAnalytics final : public ILambdaAnalytics {
 public:
  explicit LambdaAnalytics(AnalyticsDataDispatcher& analytics) : analytics_(analytics) {}
  void FireLambdaStarted(const LambdaEvent& event) override;
  void FireLambdaSkipped(const LambdaEvent& event) override;
  void FireLambdaEnded(const LambdaEvent& event) override;
  void FireLambdaLog(const LambdaLogEvent& event) override;
  bool LogTimeFor(LogCode code) override;
  std::optional<std::string> AdvertisingId() const override;
  std::optional<bool> LimitedAdTracking() const override;
  std::optional<Json> AttributionData() const override;
  Json RemoteConfiguration() const override;

 private:
  AnalyticsDataDispatcher& analytics_;
  Service<ILambdaAnalytics> service_{*this};
};

}  // namespace Quorvel
