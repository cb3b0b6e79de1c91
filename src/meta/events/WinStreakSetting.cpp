#include "meta/events/WinStreakSetting.h"

#include "analytics/records/LiveEventRecords.h"
#include "core/Assert.h"
#include "framework/settings/SettingPart.h"
#include "meta/events/WinStreak.h"
#include "player/Lookups.h"
#include "player/UserProgress.h"

namespace Quorvel {

SETTING_PART(WinStreakSetting)

namespace {

const WinStreak* AsStreak(const ConfigurableItem& event) {
  const auto* streak = dynamic_cast<const WinStreak*>(&event);
  Assert::IsNotNull(streak, "a win streak");
  return streak;
}

}  // namespace

void WinStreakSetting::Assign(const ConfigurableItem& event) {
  EventSetting::Assign(event);
  if (const WinStreak* streak = AsStreak(event)) MaxWinStreak.SetValue(streak->TopOfLadder());
}

void WinStreakSetting::Activate(const ConfigurableItem& event, Placements placement,
                                const std::string& reason) {
  const WinStreak* streak = AsStreak(event);
  CurrentConfigurableStreakType.SetValue(
      std::string(streak && streak->streakType ? NameOf(*streak->streakType) : ""));
  EventSetting::Activate(event, placement, reason);
  Lookups::Progress().WinStreakActivatedOnce.SetValue(true);
}

void WinStreakSetting::Win(bool hasNewRank) {
  // Saves from before there was a tier.
  if (CurrentWinChanceTier.Value() == 0) CurrentWinChanceTier.SetValue(CurrentWinStreak.Value());
  CurrentWinStreak.SetValue(std::min(MaxWinStreak.Value(), CurrentWinStreak.Value() + 1));
  CurrentWinChanceTier.Add(1);
  showNextRank_ = hasNewRank;
  showRankLost_ = false;
  UpdateEventState({}, "Win");
}

void WinStreakSetting::Lost(int newStreak, bool updateRank) {
  showRankLost_ = CurrentWinStreak.Value() > 0;
  CurrentWinStreak.SetValue(newStreak);
  CurrentWinChanceTier.SetValue(newStreak);
  showNextRank_ = updateRank;
  UpdateEventState({}, "Lost");
}

std::string WinStreakSetting::GetEventCompleteType() const {
  return EventSetting::GetEventCompleteType() + "_" + CurrentConfigurableStreakType.Value();
}
void WinStreakSetting::FillReport(AnalyticsQuorvelEventData& report) const {
  report.SetCurrentStreak(CurrentWinStreak.Value());
}
void WinStreakSetting::FillConfigurationReport(AnalyticsQuorvelEventConfigurationData& report) const {
  report.SetMaxStreak(MaxWinStreak.Value());
}

}  // namespace Quorvel
