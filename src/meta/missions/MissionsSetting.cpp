#include "meta/missions/MissionsSetting.h"

#include "core/Assert.h"
#include "core/extension/DateTimeExtension.h"
#include "framework/config/GameConfiguration.h"
#include "framework/settings/SettingPart.h"
#include "meta/daily/DailyLoginSetting.h"
#include "meta/microevents/MicroEventSetting.h"
#include "meta/missions/MissionRules.h"
#include "player/Lookups.h"
#include "player/UserProgress.h"

namespace Quorvel {

SETTING_PART(MissionsSetting)

namespace {

// None when there are no missions, or none of that type.
SingleMissionSetting* FindActive(MissionType type) {
  if (!Lookups::HasPlayer() || !MissionRules::CanShowMissions()) return nullptr;
  Assert::IsNotNull(Lookups::Configuration()->GetCurrentMissions(), "currentMissions != null");
  SingleMissionSetting* found = nullptr;
  Lookups::Progress().Missions->ActiveMissions.ForEach(
      [&](const std::string&, SingleMissionSetting& mission) {
        if (!found && mission.IsOf(type)) found = &mission;
      });
  return found;
}

}  // namespace

bool MissionsSetting::HasNewCompletedMission() const {
  bool hasNew = false;
  ActiveMissions.ForEach([&](const std::string&, const SingleMissionSetting& mission) {
    hasNew |= mission.CurrentValue.Value() >= mission.Target.Value() && !mission.IsSeenCompleted();
  });
  return hasNew;
}

void MissionsSetting::Update(::Quorvel::MissionType type, int amount) {
  SingleMissionSetting* mission = FindActive(type);
  if (!mission) return;
  const int before = mission->CurrentValue.Value(), target = mission->Target.Value();
  const int now = static_cast<int>(
      std::min(std::int64_t{before} + amount, std::int64_t{std::numeric_limits<int>::max()}));
  mission->CurrentValue.SetValue(now);
  if (now >= target && before < target) MicroEventSetting::ProgressFor(MicroEvent::Goal::FinishMissions);
}

void MissionsSetting::UpdateOnLevelLost() {
  using enum ::Quorvel::MissionType;
  for (const auto type :
       {EarnGoldNoLoose, EarnStarsNoLoose, MakeComboNoLoose, PlayCardClubSuitNoLoose,
        PlayCardDiamondSuitNoLoose, PlayCardHeartSuitNoLoose, PlayCardNoLoose, PlayCardSpadeSuitNoLoose,
        UseDrawCardNoLoose, UseUndoNoLoose, UseWildcardNoLoose, WinLevelNoLoose}) {
    if (SingleMissionSetting* mission = FindActive(type)) mission->CurrentValue.SetValue(0);
  }
}

std::string MissionsSetting::ResetTime() {
  return Extension::ToTimeSpanText(Lookups::Progress().DailyLogin->TimeUntilReset());
}

}  // namespace Quorvel
