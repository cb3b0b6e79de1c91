#pragma once

#include "meta/events/EventSetting.h"

namespace Quorvel {

struct AnalyticsQuorvelEventData;
enum class ClubSystemChatMessageType;

// Where the player is on the dice board. The rules stand in DiceBoard.
class BoardGameSetting : public EventSetting {
 public:
  BoardGameSetting(Setting<>* owner, Sync sync, std::string_view name)
      : EventSetting(EventTypes::BoardGame, owner, sync, name) {}

  // What lies on a tile; nothing once it was reset.
  struct PlacedRewardSetting : Setting<> {
    using Setting::Setting;
    Setting<std::string> BundleId{this, Sync::Yes, "bundleId"};
    Setting<int> Color{this, Sync::Yes, "color"};  // a RewardColor
  };

  Setting<int> CurrentChapter{this, Sync::Yes, "currentChapter"};  // behind the last one when all is done
  Setting<int> CurrentSubChapter{this, Sync::Yes, "currentSubChapter"};
  // How often the board began anew.
  Setting<int> CurrentSubChapterTry{this, Sync::Yes, "currentSubChapterTry"};
  Setting<int> CurrentTileIndex{this, Sync::Yes, "currentTileIndex"};      // may lie behind the last tile
  Setting<bool> NeedToPlaceMoreRewards{this, Sync::Yes, "rewardsPlaced"};  // the name says the opposite
  Setting<int> RolledDicesOnSubChapter{this, Sync::Yes, "rolledDices"};
  Setting<int> RolledDicesOnChapter{this, Sync::Yes, "rolledDicesChapter"};
  Setting<int> TotalRolledDices{this, Sync::Yes, "totalRolledDices"};
  Setting<int> ShardsAmount{this, Sync::Yes, "shardsAmount"};  // towards the next die
  Setting<bool> ReminderIsDue{this, Sync::Yes, "showReminderPopup"};
  Setting<bool> LastChapterComplete{this, Sync::Yes, "lastChapterComplete"};
  SettingsDict<PlacedRewardSetting> PlacedRewards{this, Sync::Yes, "placedRewards"};  // by tile

  void Activate(const ConfigurableItem& event, Placements placement, const std::string& reason) override;
  void Deactivate(const ConfigurableItem& event, Placements placement, const std::string& reason) override;
  bool CanShowConfigurable(const ConfigurableItem& event) override;
  void FillReport(AnalyticsQuorvelEventData& report) const override;

  void StepOnPath(int steps);  // one die was rolled
  void RestartPath();
  void CompleteSubChapter();
  void CompleteChapter();
  void CompleteEvent();
  bool ShowReminderPopup() const;  // soon it is over, and nobody has said so yet
  double DaysTotal() const;

 private:
  void TellClub(const std::string& message, ClubSystemChatMessageType type, int chapter);
};

// What outlives a board: how it ended, and what its dice are worth.
struct LastBoardGameSetting : Setting<> {
  using Setting::Setting;
  Setting<bool> ShowBoardGameEndPopup{this, Sync::Yes, "boardGameEndPopup"};
  Setting<float> PayoutFor100Dice{this, Sync::Yes, "boardGamePayoutFor100Dice"};
  Setting<std::string> BoardGameSkin{this, Sync::Yes, "boardGameSkin"};
};

}  // namespace Quorvel
