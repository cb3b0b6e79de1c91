#include "meta/missions/MissionReports.h"

#include "analytics/AnalyticsEvents.h"
#include "analytics/records/MissionRecords.h"
#include "base/Types.h"
#include "meta/missions/MissionsSetting.h"
#include "player/Lookups.h"

namespace Quorvel {
namespace {

std::string TypeOf(const SingleMissionSetting& mission) {
  return std::string(NameOf(static_cast<MissionType>(mission.MissionType.Value())));
}

void Fire(const char* action, const SingleMissionSetting& mission, const MissionReports::Data& replaced,
          std::optional<int> completedToday) {
  const auto record = std::make_shared<AnalyticsMissionActionData>();
  record->SetActionType(action);
  if (completedToday) record->SetMissionCompletionIndex(*completedToday);
  if (replaced) record->AddAnalyticsData(*replaced, "missionAction.oldMission");
  record->AddAnalyticsData(*MissionReports::DataOf(mission), "missionAction.mission");
  Lookups::Analytics().FireMissionAction(record);
}

}  // namespace

MissionReports::Data MissionReports::DataOf(const SingleMissionSetting& mission) {
  auto data = std::make_shared<AnalyticsMissionActionData::AnalyticsMissionData>();
  data->SetIsGoldOne(mission.IsGolden.Value());
  data->SetMissionType(TypeOf(mission));
  data->SetMissionTarget(fmt::format("{}", mission.Target.Value()));
  data->SetResetTime(MissionsSetting::ResetTime());
  return data;
}

void MissionReports::FireDealt(const SingleMissionSetting& mission, const Data& replaced) {
  Fire(replaced ? "Changed" : "Created", mission, replaced, {});
}
void MissionReports::FireCompleted(const SingleMissionSetting& mission, int completedToday) {
  Fire("Completed", mission, {}, completedToday);
}

void MissionReports::FireDay(const MissionsSetting& missions) {
  const auto record = std::make_shared<AnalyticsDailyMissionsStatData>();
  record->SetAllCompleted(missions.GotAllRewardsToday.Value());
  record->SetMissionChanges(missions.ManualChangesCount.Value());
  if (!missions.GotAllRewardsToday.Value()) {
    record->SetCurrentCompletedCount(missions.CurrentlyCompleted.Value());
    record->SetCurrentTarget(missions.CurrentTarget.Value());
    const auto report = [&](const char* slot, auto setType, auto setProgress) {
      const SingleMissionSetting* mission = missions.ActiveMissions.Find(slot);
      if (!mission) return;
      std::invoke(setType, *record, TypeOf(*mission));
      const auto target = static_cast<float>(mission->Target.Value());
      if (target >= 1)
        std::invoke(setProgress, *record, static_cast<float>(mission->CurrentValue.Value()) / target);
    };
    using Record = AnalyticsDailyMissionsStatData;
    report("0", &Record::SetMissionType1, &Record::SetCompletionPercent1);
    report("1", &Record::SetMissionType2, &Record::SetCompletionPercent2);
    report("2", &Record::SetMissionType3, &Record::SetCompletionPercent3);
    record->SetResetTime(MissionsSetting::ResetTime());
  }
  Lookups::Analytics().FireDailyMissionsStat(record);
}

}  // namespace Quorvel
