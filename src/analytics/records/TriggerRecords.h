#pragma once

#include "analytics/payload/AnalyticsData.h"

// Records of what the game gives a player when its conditions are met: micro events and offers. All keys
// begin with the kind of item.
namespace Quorvel {

struct AnalyticsTriggerConfigurableData : PrefixedAnalyticsData {
  using PrefixedAnalyticsData::PrefixedAnalyticsData;
  ANALYTICS(std::int32_t, Id, "id")
  ANALYTICS(std::int32_t, VariantId, "variantId")
  ANALYTICS(std::string, Name, "name")
  ANALYTICS(std::string, ImpressionId, "impressionId")
  ANALYTICS(std::string, ShownReason, "shownReason")  // the name of a placement
  ANALYTICS(std::string, Goal, "goal")
  ANALYTICS(std::int32_t, GoalRepeat, "goalRepeat")  // how often it was reached; -1 when it repeats for ever
  ANALYTICS(std::int32_t, GoalTarget, "goalTarget")
  ANALYTICS(std::int32_t, GoalCurrent, "goalCurrent")
  ANALYTICS(std::int32_t, GoalRepeatTarget, "goalRepeatTarget")
};

struct AnalyticsTriggerConfigurableEndData : AnalyticsTriggerConfigurableData {
  using AnalyticsTriggerConfigurableData::AnalyticsTriggerConfigurableData;
  ANALYTICS(std::string, EndReason, "endReason")
};

// The player got the item.
struct AnalyticsTriggerConfigurationData : AnalyticsTriggerConfigurableData {
  using AnalyticsTriggerConfigurableData::AnalyticsTriggerConfigurableData;
  ANALYTICS(std::int64_t, StartDate, "startDate")  // milliseconds since 1970
  ANALYTICS(std::int64_t, EndDate, "endDate")
  ANALYTICS(std::int64_t, Duration, "duration")             // in milliseconds
  ANALYTICS(std::int32_t, PopupCooldown, "popup.cooldown")  // in seconds
  ANALYTICS(std::int32_t, ActivationCount, "activationCount")
};

struct AnalyticsMicroEventStartedData : AnalyticsTriggerConfigurableData {
  AnalyticsMicroEventStartedData() : AnalyticsTriggerConfigurableData("microEvent") {}
};

struct AnalyticsMicroEventData : AnalyticsTriggerConfigurableData {
  AnalyticsMicroEventData() : AnalyticsTriggerConfigurableData("microEvent") {}
  ANALYTICS(std::int32_t, GoalSeen, "goalSeen")  // the progress that was shown already
  ANALYTICS(bool, GoalClaimed, "goalClaimed")
};

struct AnalyticsMicroEventEndData : AnalyticsTriggerConfigurableEndData {
  AnalyticsMicroEventEndData() : AnalyticsTriggerConfigurableEndData("microEvent") {}
};

struct AnalyticsMicroEventConfigurationData : AnalyticsTriggerConfigurationData {
  AnalyticsMicroEventConfigurationData() : AnalyticsTriggerConfigurationData("microEvent") {}
  ANALYTICS(std::string, ChainedME, "chainedME")  // the one that follows
  ANALYTICS(bool, IsChained, "isChained")
};

}  // namespace Quorvel
