#pragma once

#include <set>

#include "analytics/records/MissionRecords.h"
#include "core/types/SpriteAsset.h"
#include "engine/template/Template.h"
#include "engine/ui/UiControl.h"
#include "level/EndGameRewardItem.h"
#include "model/results/LevelEndgame.h"
#include "presentation/popups/PopupBase.h"

namespace Quorvel {

class GameController;

// What the level controller tells the popup at a level's end.
struct EndgameData : PopupBaseData {
  Handle<GameController> gameController;
  int levelEntryFee = 0;
  int currentLevel = 0;
  std::shared_ptr<LevelEndgame> endgameResult;
  std::function<void(std::shared_ptr<LevelEndgame>)>
      levelEndgameAction;  // when the player is through with it
};

// Closes every won or lost level: shows the outcome, credits what was earned, and flies it to the player's
// counters. Who lost sees what leaving would cost, and may go on playing.
//
// Everything is credited before anything flies. A tap while it flies ends that.
class PopupEndgameNew : public PopupBase {
  COMPONENT_BODY(PopupEndgameNew)
 public:
  void SetData(const PopupData& popupData) override;
  void OnFadedIn() override;
  void Restore() override;
  void OnCloseButtonClicked() override;  // the back key: goes on playing, or collects

  void OnCollectButtonClicked();
  void OnExitButtonClicked();
  void OnContinueButtonClicked();
  void OnHurried();

 protected:
  void OnWake() override;
  void OnFrame() override;

 private:
  struct Item {
    SpriteAsset asset{};
    Handle<EndGameRewardItem> row;
    int value = 0;
  };

  bool IsWon() const { return result_->State == LevelEndgame::EndgameState::Won; }
  void ShowHeader(bool isWon, bool isLost, bool isConsolation);
  void ShowButtons(bool canCollect, bool canLeave);
  void DoLockButtons(bool isLocked);
  void AddMicroEventBonus();
  void CreateItems();
  void AddItem(int value, SpriteAsset asset);
  Item* FindItem(SpriteAsset asset);
  void GrantDice();
  void UpdateWonProgress();
  bool WorldCompleted() const;
  void FillStatistics();
  void GrantChest(bool isFinal);

  void GiveUp();
  CommandDelegate ShowConsolation(int lostGold, int amount);
  Routine Collect();
  CommandDelegate FlyToCounter(const Item& item);
  void EndPopUp();
  void ShowInterstitial(std::function<void()> afterAction);

  Handle<SceneObject> wonHeaderGO_, lostHeaderGO_, consolationHeaderGO_, collectButtonsGO_, lostButtonsGO_;
  Handle<UiButton> collectButton_, exitButton_, continueButton_;
  TemplateRef endGameRewardItem_, rewardCounter_;
  Handle<SceneObject> itemsPanel_, topTargetsPanel_, hurry_, confetti_;

  Handle<GameController> gameController_;
  std::shared_ptr<LevelEndgame> result_;
  std::function<void(std::shared_ptr<LevelEndgame>)> levelEndgameAction_;
  std::shared_ptr<AnalyticsMissionStatsLevelData> endLevelAnalytics_;
  std::set<ChestGoldType> claimedChest_;
  std::vector<Item> items_;
  std::unique_ptr<CommandQueue> collectRewardQueue_;
  int currentLevel_ = 0, meBonusGold_ = 0, interstitalAdCount_ = 0;
  double meBonusGoldPercentage_ = 0;
  bool isLocked_ = true;
};

}  // namespace Quorvel
