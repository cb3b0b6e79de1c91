#pragma once

#include "meta/events/EventSetting.h"

namespace Quorvel {

// The player's streak while the event runs.
class WinStreakSetting : public EventSetting {
 public:
  WinStreakSetting(Setting<>* owner, Sync sync, std::string_view name)
      : EventSetting(EventTypes::WinStreak, owner, sync, name) {}

  Setting<int> CurrentWinStreak{this, Sync::Yes, "currentWinStreak"};  // never above the ladder
  // Chooses the chance of a lucky deal; it follows the streak and has no top.
  Setting<int> CurrentWinChanceTier{this, Sync::Yes, "currentWinChanceTier"};
  Setting<int> MaxWinStreak{this, Sync::Yes, "maxWinStreak"};
  Setting<std::string> CurrentConfigurableStreakType{this, Sync::Yes, "currentConfigurableStreakType"};

  void Win(bool hasNewRank);
  void Lost(int newStreak, bool updateRank);

  // What the next status popup tells.
  bool ShowNextRank() const { return showNextRank_; }
  bool ShowRankLost() const { return showRankLost_; }
  void ShowedNextRank() { showNextRank_ = false; }
  void ShowedRankLost() { showRankLost_ = false; }

  void Assign(const ConfigurableItem& event) override;
  void Activate(const ConfigurableItem& event, Placements placement, const std::string& reason) override;
  std::string GetEventCompleteType() const override;
  void FillReport(AnalyticsQuorvelEventData& report) const override;
  void FillConfigurationReport(AnalyticsQuorvelEventConfigurationData& report) const override;

 private:
  bool showNextRank_ = false, showRankLost_ = false;
};

}  // namespace Quorvel
