#pragma once

#include "core/types/Bundle.h"
#include "meta/events/EventSetting.h"

namespace Quorvel {

class BattlePass;

// What the player has of the pass that runs. The rules stand in BattlePassManager.
class BattlePassSetting : public EventSetting {
 public:
  BattlePassSetting(Setting<>* owner, Sync sync, std::string_view name)
      : EventSetting(EventTypes::BattlePass, owner, sync, name) {}

  Setting<int> RunningBattlePassId{this, Sync::Yes, "runningBattlePassId", -1};
  Setting<int> CurrentLevel{this, Sync::Yes, "currentStage", -1};        // the one that is being filled
  Setting<int> CollectedPoints{this, Sync::Yes, "collectedPoints", -1};  // towards it
  // As the player has seen them grow.
  Setting<int> LastSeenCollectedPoints{this, Sync::Yes, "lastSeenCollectedPoints", -1};
  Setting<int> UnSeenCollectdPoints{this, Sync::Yes, "unSeenCollectedPoints"};
  Setting<int> LastSeenLevel{this, Sync::Yes, "lastSeenLevel", -1};
  Setting<bool> IsGolden{this, Sync::Yes, "isGolden"};
  Setting<int> PurchasedGoldenId{this, Sync::Yes, "purchasedGoldenId", -1};               // of older versions
  SettingsDict<Setting<bool>> ClaimedPaidRewards{this, Sync::Yes, "claimedPaidRewards"};  // by level
  SettingsDict<Setting<bool>> ClaimedFreeRewards{this, Sync::Yes, "claimedFreeRewards"};
  Setting<bool> Finished{this, Sync::Yes, "finished"};  // what was left has been paid
  Setting<bool> CollectedFinalReward{this, Sync::Yes, "collectedFinalReward"};
  Setting<bool> CollectedFinalRewardFree{this, Sync::Yes, "collectedFinalRewardFree"};
  Setting<bool> IsFirstTime{this, Sync::Yes, "isFirstTime"};                // until the page has shown
  Setting<bool> UnlockedFinalLevel{this, Sync::Yes, "unlockedFinalLevel"};  // points went beyond it
  Setting<bool> HasPlayedPassActivateAnimation{this, Sync::Yes, "hasPlayedPassActivateAnimation"};
  SettingsDict<Setting<bool>> PlayedStageActivateAnimations{this, Sync::Yes, "playedStageActivateAnimations"};

  void Activate(const ConfigurableItem& event, Placements placement, const std::string& reason) override;
  bool CanShowConfigurable(const ConfigurableItem& event) override;
  Entries GetEventStartAdditionalData() const override;
  Routine ShowEndPopupAndWaitForClose() override;

  void AddPoints(int amount);  // without the levels that they complete
  void EnableGoldenPass();

  // The final reward has the level behind the last.
  bool HasClaimed(int level, bool paid) const;
  void MarkClaimed(int level, bool paid);
  // Tells of it, and lets the servers know at once.
  void ReportClaimed(int level, bool paid, const std::string& bundleId);
  // All that was earned and not claimed.
  Bundle GetUncollectedRewards() const;

 private:
  std::shared_ptr<const BattlePass> CurrentConfig() const;
  bool IsFinal(int level) const;
  void ResetSettings();
  Entries GetUpdatedAnalyticsData(Entries entries = {}) const;
};

}  // namespace Quorvel
