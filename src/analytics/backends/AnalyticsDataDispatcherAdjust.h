#pragma once

#include "analytics/AnalyticsEvents.h"
#include "analytics/backends/AdjustClient.h"

namespace Quorvel {

struct JsonCredentials;

// Tells the attribution service of a few milestones, and keeps its answer where the players come from. Only
// what has a token in the credentials is told.
class AnalyticsDataDispatcherAdjust : public AnalyticsDataDispatcherBase {
 public:
  explicit AnalyticsDataDispatcherAdjust(AnalyticsEvents& analytics);

  void Start();  // once the advertising identifier is known; only the first time counts
  bool Started() const { return started_; }

  // The answer as an object; none while there is none.
  static const std::optional<Json>& AdjustAttributionJson() { return attribution_; }

 private:
  static constexpr std::string_view ClassName = "AnalyticsDataDispatcherAdjust";
  // None, with a line in the log, when something is missing.
  std::optional<AdjustConfiguration> Configure(const JsonCredentials& credentials);
  void RegisterOnEvents();
  void TrackEventByName(const std::string& name) const;
  void UpdateAttribution(const std::optional<AdjustAttribution>& attribution, bool hasChanged);

  inline static std::optional<Json> attribution_;

  AnalyticsEvents& events_;
  OrderedMap<std::string, std::string> eventTokens_;
  std::optional<AdjustConfiguration> config_;
  bool started_ = false;
  const std::shared_ptr<bool> alive_ = std::make_shared<bool>(true);
};

}  // namespace Quorvel
