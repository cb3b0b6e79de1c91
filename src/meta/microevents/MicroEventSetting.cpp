#include "meta/microevents/MicroEventSetting.h"

#include "base/Clock.h"
#include "base/Contains.h"
#include "core/Assert.h"
#include "core/extension/Extensions.h"
#include "framework/config/GameConfiguration.h"
#include "framework/DataFramework.h"
#include "framework/settings/SettingPart.h"
#include "meta/microevents/MicroEventReports.h"
#include "meta/microevents/MicroEventsManager.h"
#include "meta/missions/MissionsSetting.h"
#include "player/Lookups.h"
#include "player/UserProgress.h"
#include "player/UserSettings.h"

namespace Quorvel {

SETTING_PART(MicroEventsSetting)

namespace {

using enum MicroEvent::Goal;

int Whole(double value) { return static_cast<int>(std::clamp(value, -2e9, 2e9)); }

MicroEventsManager::Items ActiveItems() {
  return DataFramework::IsNull() ? MicroEventsManager::Items() : MicroEventsManager::Instance().GetActive();
}

}  // namespace

int MicroEventSetting::TargetOf(const MicroEvent& me) {
  if (!me.goal) return 0;
  if (me.IsFor(EarnGold))
    return Extension::RoundToFinalAmount(
        Lookups::Configuration()->GetAdjustedGoldByMultiplier(me.goal->target * 0.5));
  return Whole(std::trunc(me.goal->target) * (me.IsFor(PayDollar) ? 100 : 1));
}

bool MicroEventSetting::OwesReward(const MicroEvent& me) const {
  return me.goal && IsConfigurableActive.Value() && ReachedTarget() && !RewardClaimed.Value();
}

std::int64_t MicroEventSetting::GetEndTimestamp(const ConfigurableItem& item, bool previewActivation) const {
  const std::int64_t end = TriggerItemSetting::GetEndTimestamp(item, previewActivation);
  const auto* me = dynamic_cast<const MicroEvent*>(&item);
  constexpr int untilPaid = 60'000;  // its popup closes at the end
  return me && OwesReward(*me) ? std::max(end, Clock::UtcNow() + untilPaid) : end;
}

void MicroEventSetting::Activate(const ConfigurableItem& item, Placements placement,
                                 const std::string& reason) {
  TriggerItemSetting::Activate(item, placement, reason);
  const auto& me = dynamic_cast<const MicroEvent&>(item);
  for (Setting<>* setting : std::initializer_list<Setting<>*>{
           &sentCompletion_, &ProgressToTarget, &LastSeenProgress, &RewardClaimed, &Limit, &IsUpgraded})
    setting->Reset();
  if (me.isChained) Lookups::Settings().Segmentation.RemoveChainedME(me.id);
  Target.SetValue(TargetOf(me));
  for (const EffectConfig& effect : me.effects) {
    if (effect.effect == MicroEvent::Effect::ShopSaleLimited)
      Limit.SetValue(Whole(effect.GetEffectValue(*this)));
  }
  if (me.goal) {
    // A goal that is reached from the start would pay without end.
    const bool isReached = Target.Value() < 1 && me.goal->repeatCount < 0;
    RepeatCount.SetValue(isReached ? 1 : me.goal->repeatCount);
  }
  GenerateImpressionId();
  FireMicroEventStarted(me, *this, placement, activationCount_.Value());
  const int missions = Lookups::Progress().Missions->CurrentlyCompleted.Value();
  if (me.IsFor(FinishMissions) && missions > 0) ProgressFor(me, missions);  // today's count, too
  MicroEventsManager::Instance().MicroEventUpdatedSignal();
}

void MicroEventSetting::DeactivateIfPossible(const MicroEvent& me, bool force,
                                             std::optional<Placements> shownReason, ItemEndReason endReason) {
  // Under an open popup the save of another device may come, which knows nothing of the quest.
  if (!isRunning_.Value()) return;
  Assert::IsTrue(IsAssigned(), "IsAssigned");
  const bool isCompleted = me.effects.empty() && ReachedTarget() && RewardClaimed.Value();
  // Of an announcer in older saves.
  const bool isChainOver = StartedTimestamp.Value() == 0;
  if (!isCompleted && !isChainOver && !force && !MustEnd(me)) return;
  // Who plays once a week notices an end a week later. The rest has begun with it.
  const TimeSpan late =
      std::chrono::milliseconds(std::max<std::int64_t>(Clock::UtcNow() - GetEndTimestamp(me), 0));
  End(me, shownReason, endReason);
  if (offerCooldown_.WasSet()) offerCooldown_.CooldownUntilTimestamp.Add(-late.count());
  RepeatCount.Reset();
  MicroEventsManager::Instance().MicroEventUpdatedSignal();
}

void MicroEventSetting::ReportEnd(const TriggerConfigurable& item, std::optional<Placements> shownReason,
                                  ItemEndReason endReason) const {
  FireMicroEventEnded(dynamic_cast<const MicroEvent&>(item), *this, shownReason, endReason);
}

void MicroEventSetting::ProgressFor(const MicroEvent& config, int value) {
  ProgressToTarget.SetValue(Whole(1.0 * ProgressToTarget.Value() + value));
  SendCompletionIfFinished(config);
}

void MicroEventSetting::SendCompletionIfFinished(const MicroEvent& config) {
  if (!ReachedTarget() || sentCompletion_.Value()) return;
  if (RepeatCount.Value() != 0) RepeatCount.Add(-1);
  sentCompletion_.SetValue(true);
  FireMicroEventGoalCompleted(config, *this);
}

void MicroEventSetting::Repeat() {
  ProgressToTarget.Reset();
  LastSeenProgress.Reset();
  RewardClaimed.Reset();
  sentCompletion_.Reset();
}

void MicroEventSetting::ProgressFor(std::initializer_list<MicroEvent::Goal> goals) {
  for (const auto& [me, setting] : ActiveItems()) {
    if (me->goal && me->goal->goal && Contains(goals, *me->goal->goal)) setting->ProgressFor(*me, 1);
  }
}
void MicroEventSetting::ProgressFor(MicroEvent::Goal goal, int value) {
  for (const auto& [me, setting] : ActiveItems()) {
    if (me->IsFor(goal)) setting->ProgressFor(*me, value);
  }
}

void MicroEventSetting::UpdateOnPurchase(int tier) {
  if (tier < 1) return;
  bool isAnyUpgraded = false;
  for (const auto& [me, setting] : ActiveItems()) {
    const bool isUpgraded = me->minTier >= 1 && tier >= me->minTier && !setting->IsUpgraded.Value();
    if (isUpgraded) setting->IsUpgraded.SetValue(true);
    isAnyUpgraded |= isUpgraded;
    if (me->IsFor(MakePurchases) && static_cast<float>(tier) > me->goal->targetParameter)
      setting->ProgressFor(*me, 1);
    if (me->IsFor(PayDollar)) setting->ProgressFor(*me, tier * 100 - 1);  // a price ends in 99
  }
  if (isAnyUpgraded) MicroEventsManager::Instance().MicroEventUpdatedSignal();
}

void MicroEventSetting::UpdateOnLevelLost() {
  for (const auto& [me, setting] : ActiveItems()) {
    if ((me->IsFor(WinLevelsWithoutLosing) || me->IsFor(WinHardLevelsWithoutLosing)) &&
        !setting->ReachedTarget())
      setting->ProgressToTarget.Reset();
  }
  Lookups::Progress().WonLevelsWithoutLosing.SetValue(0);
  Lookups::Progress().WonHardLevelsWithoutLosing.SetValue(0);
}

}  // namespace Quorvel
