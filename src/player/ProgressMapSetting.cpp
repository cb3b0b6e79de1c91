#include "player/ProgressMapSetting.h"

#include <cmath>

#include "core/DateTime.h"
#include "framework/config/GameConfiguration.h"
#include "player/Lookups.h"
#include "player/UserProgress.h"

namespace Quorvel {

double CostSetting::GetCurrentFactor(const Tuning::PathCosts::Path& pathCost) {
  const std::int64_t now = ToTicks(UtcNow());
  if (!Initialized.Value()) {
    Initialized.SetValue(true);
    StartTimestamp.SetValue(now);
    constexpr std::int64_t century = std::int64_t{100} * 365 * 24 * 3600 * 1000;
    const std::int64_t duration = std::clamp<std::int64_t>(pathCost.durationInMs, 0, century);
    EndTimestamp.SetValue(now + duration * (TimeSpan::period::den / 1000));
    Factor.SetValue(pathCost.value);
  }
  const auto isTime = [](std::int64_t ticks) { return ticks >= 0 && ticks <= MaxTicks; };
  if (!isTime(StartTimestamp.Value()) || !isTime(EndTimestamp.Value())) return 1;  // a damaged save
  // Noted by a clock that ran ahead: the factor would not ease until then.
  if (now < StartTimestamp.Value()) {
    EndTimestamp.SetValue(now + (EndTimestamp.Value() - StartTimestamp.Value()));
    StartTimestamp.SetValue(now);
  }
  const std::int64_t duration = EndTimestamp.Value() - StartTimestamp.Value();
  if (duration <= 0) return 1;
  const double passed = static_cast<double>(now - StartTimestamp.Value()) / static_cast<double>(duration);
  return std::lerp(Factor.Value(), 1.0, std::clamp(passed, 0.0, 1.0));
}

double ProgressMapSetting::GetCurrentFactor(const std::optional<Tuning::PathCosts>& pathCosts) {
  const auto config = Lookups::Configuration();
  if (!pathCosts || !config) return 1;
  const int count = static_cast<int>(config->progressMap.paths.size());
  const int index = config->GetPathIndex(Lookups::Progress().CurrentLevelNumber(), true);
  if (index >= count || index < pathCosts->minimumPathIndex) return 1;
  const auto& pathCost = index == count - 1 ? pathCosts->lastPath : pathCosts->normalPath;
  return pathCost ? Paths[index].Cost.GetCurrentFactor(*pathCost) : 1;
}

void ProgressMapSetting::UpgradeToNewVersion() {
  const auto config = Lookups::Configuration();
  if (!config) return;
  const int level = Lookups::Progress().CurrentLevelNumber();
  int firstLevel = 1, index = 0;
  for (const ProgressMap::Path& path : config->progressMap.paths) {
    Lookups::Progress().ProgressMap.Paths[index++].InitialStep.ShowedUnlockAnimation.SetValue(level >=
                                                                                              firstLevel);
    firstLevel += path.levelCount;
  }
}

double LapsingSetting::GetCurrentFactor(const std::vector<Tuning::LapsingCost>& lapsingCosts) {
  if (TotalGames.Value() <= 0 || RemainingGames.Value() <= 0) {
    const std::int64_t away = OffDuration.Value();
    const auto fits = [away](const Tuning::LapsingCost& cost) {
      return (!cost.minimumLapsedDurationInMs || away >= *cost.minimumLapsedDurationInMs) &&
             (!cost.maximumLapsedDurationInMs || away < *cost.maximumLapsedDurationInMs);
    };
    const auto cost = std::find_if(lapsingCosts.rbegin(), lapsingCosts.rend(), fits);
    if (cost == lapsingCosts.rend() || cost->games <= 0) return 1;
    TotalGames.SetValue(cost->games);
    RemainingGames.SetValue(cost->games);
    Factor.SetValue(cost->value);
  }
  const double played = 1 - static_cast<double>(RemainingGames.Value()) / TotalGames.Value();
  RemainingGames.Add(-1);
  return std::lerp(Factor.Value(), 1.0, std::clamp(played, 0.0, 1.0));
}

}  // namespace Quorvel
