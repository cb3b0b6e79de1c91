#pragma once

#include <map>
#include <optional>
#include <set>
#include <string>

#include "analytics/AnalyticsEvents.h"
#include "analytics/LambdaAnalytics.h"
#include "core/LogCode.h"
#include "core/services/InitializationReports.h"
#include "core/services/LogReceivers.h"
#include "engine/scene/Component.h"
#include "framework/IStartable.h"

namespace Quorvel {

// The one place where the game reports what happens, as a service that lives as long as the program. Records
// and events: AnalyticsEvents.h. Whoever may run without it asks Service<AnalyticsDataDispatcher>::Get().
class AnalyticsDataDispatcher : public Component,
                                public AnalyticsEvents,
                                public IStartable,
                                public IAnalyticsLog,
                                public IInitializationReports {
  COMPONENT_BODY(AnalyticsDataDispatcher)
 public:
  Routine Start() override;
  Routine LateStart() override;
  void Init();

  // Errors release the caches before they are fired themselves, so that what led to them is known. Warnings
  // and whatever the ad networks report don't.
  void FireLogEvent(const std::shared_ptr<AnalyticsLogData>& data, AnalyticsFireMode mode);
  void FireLogEvent(const LogEvent& event) override;
  void FireStateChanged(std::string_view object, InitializationState state,
                        const OrderedMap<std::string, std::string>& customData) override;

  // How long a scene takes to load, for services that collect it. The handle goes to the second call.
  std::uint64_t StartRecordingLoadingTime(std::string_view sceneName);
  void StopRecordingLoadingTime(std::uint64_t handle);

  // When a code was last logged, in milliseconds since 1970: some are logged once in a run.
  inline static std::map<LogCode, std::int64_t> LoggedTimestamps;
  static void LogTimeFor(LogCode code);

  inline static std::set<std::string> FailedAdMobAdapters;
  inline static std::optional<std::string> AdId;
  std::optional<bool> LimitedAdTracking;  // unknown until the device has told it
  std::string FullToken, DeviceToken;     // of push messages

 protected:
  void OnWake() override;
  void OnFocus(bool hasFocus) override;

 private:
  Service<IAnalyticsLog> logService_{*this};
  Service<IInitializationReports> reportService_{*this};
  Service<AnalyticsDataDispatcher> service_{*this};
  LambdaAnalytics lambdaAnalytics_{*this};
};

}  // namespace Quorvel
