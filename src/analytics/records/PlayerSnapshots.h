#pragma once

#include "analytics/payload/AnalyticsData.h"

// What every event tells about the player, taken when it is fired.
namespace Quorvel {

struct AnalyticsCoreData : AnalyticsData {
  ANALYTICS(bool, FailedToFill, "core.failedToFill")
  ANALYTICS(std::string, ExceptionMessage, "core.exceptionMessage")
};

struct AnalyticsPlayerProgressData : AnalyticsCoreData {};
struct AnalyticsPlayerInventoryData : AnalyticsCoreData {};
struct AnalyticsPlayerOtherData : AnalyticsCoreData {};

}  // namespace Quorvel
