#include "meta/microevents/MicroEventReports.h"

#include "analytics/AnalyticsDataDispatcher.h"
#include "meta/microevents/MicroEventSetting.h"
#include "meta/triggers/TriggerReports.h"
#include "player/Lookups.h"

namespace Quorvel {
namespace {

void DescribeGoal(AnalyticsTriggerConfigurableData& record, const MicroEvent& me,
                  const MicroEventSetting& setting) {
  if (!me.goal) return;
  record.SetGoal(me.goal->goal ? std::string(NameOf(*me.goal->goal)) : std::string());
  record.SetGoalTarget(setting.Target.Value());
  record.SetGoalCurrent(setting.ProgressToTarget.Value());
  record.SetGoalRepeatTarget(static_cast<int>(me.goal->target));
  if (me.goal->repeatCount >= 1) record.SetGoalRepeat(me.goal->repeatCount - setting.RepeatCount.Value());
  if (me.goal->repeatCount == -1) record.SetGoalRepeat(-1);
}

void DescribeEffects(AnalyticsMicroEventConfigurationData& record, const MicroEvent& me,
                     const MicroEventSetting& setting) {
  for (std::size_t i = 0; i < me.effects.size(); ++i) {
    const EffectConfig& effect = me.effects[i];
    const std::string key = fmt::format("effect{}.", i);
    record.Set<std::string>(key + "effect",
                            effect.effect ? std::string(NameOf(*effect.effect)) : std::string());
    record.Set<float>(key + "value", effect.GetEffectValue(setting));
    record.Set<std::string>(key + "levelFilter",
                            effect.levelFilter ? std::string(NameOf(*effect.levelFilter)) : std::string());
    if (!effect.bonusBundles) continue;
    int j = 0;
    for (const auto& [item, bonus] : *effect.bonusBundles) {
      record.Set<std::string>(fmt::format("{}bonus{}.item", key, j), item);
      record.Set<std::string>(fmt::format("{}bonus{}.bonus", key, j++), bonus);
    }
  }
}

std::shared_ptr<AnalyticsMicroEventData> RecordOf(const MicroEvent& me, const MicroEventSetting& setting,
                                                  Placements placement) {
  auto record = std::make_shared<AnalyticsMicroEventData>();
  Describe(*record, me, setting, placement);
  DescribeGoal(*record, me, setting);
  if (!me.goal) return record;
  record->SetGoalSeen(setting.LastSeenProgress.Value());
  record->SetGoalClaimed(setting.RewardClaimed.Value());
  return record;
}

}  // namespace

void FireMicroEventStarted(const MicroEvent& me, const MicroEventSetting& setting, Placements placement,
                           int activationCount) {
  const auto record = std::make_shared<AnalyticsMicroEventConfigurationData>();
  DescribeConfiguration(*record, me, setting, placement, activationCount, me.microEventGroups);
  if (!me.chainedME.empty()) record->SetChainedME(me.chainedME);
  if (me.isChained) record->SetIsChained(true);
  DescribeGoal(*record, me, setting);
  DescribeEffects(*record, me, setting);
  Lookups::Analytics().FireTriggerConfigurableStarted(record);
}

void FireMicroEventSeen(const MicroEvent& me, const MicroEventSetting& setting, Placements placement) {
  Lookups::Analytics().FireTriggerConfigurableSeen(RecordOf(me, setting, placement));
}
void FireMicroEventGoalCompleted(const MicroEvent& me, const MicroEventSetting& setting) {
  Lookups::Analytics().FireMicroEventGoalCompleted(RecordOf(me, setting, Placements::None));
}

void FireMicroEventEnded(const MicroEvent& me, const MicroEventSetting& setting,
                         std::optional<Placements> shownReason, ItemEndReason endReason) {
  const auto record = std::make_shared<AnalyticsMicroEventEndData>();
  DescribeEnd(*record, me, setting, shownReason, endReason);
  DescribeGoal(*record, me, setting);
  Lookups::Analytics().FireTriggerConfigurableEnded(record);
}

}  // namespace Quorvel
