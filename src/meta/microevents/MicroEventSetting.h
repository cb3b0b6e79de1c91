#pragma once

#include "meta/microevents/MicroEvent.h"
#include "meta/triggers/TriggerItemSetting.h"

namespace Quorvel {

// What is saved of one quest: its run, and how far the player is with its goal.
class MicroEventSetting : public TriggerItemSetting {
 public:
  using TriggerItemSetting::TriggerItemSetting;

 private:
  Setting<bool> sentCompletion_{this, Sync::Yes, "sentCompletion"};  // and counted

 public:
  // Fixed when the quest starts. Cents where it counts money.
  Setting<int> ProgressToTarget{this, Sync::Yes, "progressToTarget"}, Target{this, Sync::Yes, "target"};
  Setting<int> LastSeenProgress{this, Sync::Yes, "lastSeenProgress"};  // in its popup
  Setting<bool> RewardClaimed{this, Sync::Yes, "rewardClaimed"};
  Setting<int> Limit{this, Sync::Yes, "limit"};              // purchases left in a limited sale
  Setting<int> RepeatCount{this, Sync::Yes, "repeatCount"};  // how often its goal still begins anew
  Setting<bool> IsUpgraded{this, Sync::Yes, "upgraded"};

  bool ReachedTarget() const { return ProgressToTarget.Value() >= Target.Value(); }
  bool OwesReward(const MicroEvent& me) const;
  // What a run that starts now would have to reach.
  static int TargetOf(const MicroEvent& me);

  void Activate(const ConfigurableItem& item, Placements placement, const std::string& reason) override;
  void DeactivateIfPossible(const MicroEvent& me, bool force, std::optional<Placements> shownReason,
                            ItemEndReason endReason);
  // What was reached in time is still paid, so it ends no earlier.
  std::int64_t GetEndTimestamp(const ConfigurableItem& item, bool previewActivation) const override;
  using TriggerItemSetting::GetEndTimestamp;
  void ProgressFor(const MicroEvent& config, int value);
  // Counts and reports a reached target, once until the goal begins anew.
  void SendCompletionIfFinished(const MicroEvent& config);
  void ClaimReward() { RewardClaimed.SetValue(true); }
  void Repeat();

  // For all quests that run now and have such a goal.
  static void ProgressFor(std::initializer_list<MicroEvent::Goal> goals);
  static void ProgressFor(MicroEvent::Goal goal, int value = 1);
  static void UpdateOnLevelLost();
  static void UpdateOnPurchase(int tier);  // of its price

 private:
  std::string_view Kind() const override { return "ME"; }
  void ReportEnd(const TriggerConfigurable& item, std::optional<Placements> shownReason,
                 ItemEndReason endReason) const override;
};

class MicroEventsSetting : public Setting<> {
 public:
  using Setting::Setting;
  SettingsDict<MicroEventSetting> MicroEvents{this, Sync::Yes, "microEvents"};

  MicroEventSetting& Item(const MicroEvent& me) { return MicroEvents[me.Key()]; }
  bool Has(const MicroEvent& me) const { return MicroEvents.Has(me.Key()); }
  MicroEventSetting& GetBy(int numericId, int variantId) {
    return MicroEvents[ConfigurableItem::GetKey(numericId, variantId)];
  }
};

}  // namespace Quorvel
