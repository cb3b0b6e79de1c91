#pragma once

#include <memory>

namespace Quorvel {

struct AnalyticsData;
struct MissionsSetting;
struct SingleMissionSetting;

// What is reported of the daily missions.
namespace MissionReports {

using Data = std::shared_ptr<const AnalyticsData>;
Data DataOf(const SingleMissionSetting& mission);
void FireDealt(const SingleMissionSetting& mission, const Data& replaced);  // which one it replaces, or none
void FireCompleted(const SingleMissionSetting& mission, int completedToday);
void FireDay(const MissionsSetting& missions);

}  // namespace MissionReports
}  // namespace Quorvel
