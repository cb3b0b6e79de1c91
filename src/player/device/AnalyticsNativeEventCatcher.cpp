#include "player/device/AnalyticsNativeEventCatcher.h"

#include <mutex>

#include "analytics/AnalyticsDataDispatcher.h"
#include "core/Logger.h"
#include "engine/platform/Device.h"
#include "framework/DataFramework.h"
#include "presentation/notifications/LocalNotificationHandler.h"

namespace Quorvel {

COMPONENT(AnalyticsNativeEventCatcher, Component)

namespace {

void ReportUncaught() {
  static constinit std::terminate_handler usual = nullptr;
  static std::once_flag once;
  std::call_once(once, [] {
    usual = std::set_terminate([] {
      if (const std::exception_ptr uncaught = std::current_exception())
        Guarded("nobody caught", [&] { std::rethrow_exception(uncaught); });
      usual();
    });
  });
}

}  // namespace

void AnalyticsNativeEventCatcher::OnWake() {
  ReportUncaught();
  lowMemory_ = GetEngine().System<Device>().OnLowMemory.Subscribe([] {
    // Every warning frees memory, the first one is told.
    if (!AnalyticsDataDispatcher::LoggedTimestamps.contains(LogCode::SystemLowMemoryWarning))
      Logger::Log(LogCode::SystemLowMemoryWarning, "");
    AnalyticsDataDispatcher::LogTimeFor(LogCode::SystemLowMemoryWarning);
  });
}

Routine AnalyticsNativeEventCatcher::WaitForMenu() {
  while (!GetEngine().FindScene("Menu")) co_yield {};
  CheckNotification(true);
  hasStarted_ = true;
}

void AnalyticsNativeEventCatcher::OnFocus(bool hasFocus) {
  if (hasFocus && hasStarted_) CheckNotification(false);
}

void AnalyticsNativeEventCatcher::CheckNotification(bool isOnLaunch) {
  auto* analytics = Service<AnalyticsDataDispatcher>::Get();
  if (!analytics || DataFramework::IsNull()) return;
  const auto opened = DataFramework::Instance()->LocalNotificationHandler().Service().OpenedFrom();
  if (!opened) return;
  analytics->AddNotification({.title = opened->Title,
                              .message = opened->Message,
                              .badge = opened->ApplicationIconBadgeNumber,
                              .fb_push_payload = opened->Payload,
                              .isOnLaunch = isOnLaunch});
}

}  // namespace Quorvel
