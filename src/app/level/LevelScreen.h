#pragma once

#include "app/level/LevelParts.h"
#include "app/level/LevelTable.h"
#include "model/definitions/ValidationLevelsFile.h"
#include "model/Game.h"
#include "model/LevelTuningFile.h"
#include "presentation/popups/PopupBase.h"
#include "view/board/BoardView.h"

namespace Quorvel {

// Plays the levels one after the other: taps go to the rules, their records to the views.
//
// All records of one action play side by side; those of the next action follow when they have ended. An undo
// first lets everything end, over as many frames as that takes, and meanwhile refuses taps. So does a player
// who doesn't want to watch.
class LevelScreen : public Component, public View::IInputHandler {
  COMPONENT_BODY(LevelScreen)
 public:
  void OpenLevel(int index);  // from 0
  void Open(std::shared_ptr<const GameDefinition> level);
  int LevelIndex() const { return levelIndex_; }
  Game* Level() const { return level_.get(); }
  View::BoardView& Board() const { return *board_; }
  LevelStock& Stock() const { return *stock_; }
  bool IsQuiet() const { return !isUndoing_ && !hurry_->ActiveSelf() && IsAllShown(); }

  void OnUndoButtonClicked() override;
  void OnDrawNewCardsButtonClicked() override;
  void OnAddWildcardButtonClicked() override {}
  void OnQuitButtonClicked() override {}
  void OnBuyGoldButtonClicked() override {}
  void OnCardClicked(int cardId) override;
  void OnRestartButtonClicked();  // asks first when the player has begun
  void OnCloseButtonClicked();
  void OnAgainButtonClicked();
  void OnNextButtonClicked();
  void OnHurried() { isHurried_ = true; }

 protected:
  void OnWake() override;
  void OnStart() override;
  void OnFrame() override;

 private:
  bool IsAllShown() const;
  GameParameters LevelParameters();
  void PlayResults(bool isStart = false);
  CommandDelegate Show(ResultPointer result);
  Routine Route(ResultPointer result);
  Routine ShowGold(std::shared_ptr<const Result::Gold> result);
  Routine ShowReverseGold(std::shared_ptr<const Result::ReverseGold> result);
  Routine ShowDeclinedCardDraw(std::shared_ptr<const Result::DeclinedCardDraw> result);
  Routine ShowEndgame(std::shared_ptr<const LevelEndgame> result);
  bool FinishAnimations();
  CommandDelegate AskWhenStuck();
  void ShowEnd(const char* popup);
  void CloseEnd();

  Handle<LevelTable> table_;
  Handle<View::BoardView> board_;
  Handle<LevelStock> stock_;
  Handle<LevelWaste> waste_;
  Handle<LevelUndo> undo_;
  Handle<LevelCombo> combo_;
  Handle<LevelChest> chest_;
  Handle<LevelShardBar> shardBar_;
  Handle<Label> title_;
  Handle<SceneObject> hud_;
  Handle<SceneObject> hurry_;  // takes taps while cards are dealt and a win is celebrated: they end that

  std::optional<ValidationLevelsFile> levels_;
  std::shared_ptr<const GameDefinition> definition_;
  std::unique_ptr<Game> level_;
  std::shared_ptr<ResultQueue> results_ = std::make_shared<ResultQueue>();
  std::unique_ptr<CommandQueue> queue_;
  Handle<SceneObject> popup_;
  LevelTuningFile tuning_;
  Random stockSize_;
  double spent_ = 0;  // on this level, in the gold that it will cost once there is a purse
  int levelIndex_ = 0;
  bool isUndoing_ = false, isHurried_ = false;
};

// What comes up at the end of a level. It stands below the level screen and hands its buttons on.
class LevelPopup : public PopupBase {
  COMPONENT_BODY(LevelPopup)
 public:
  void SetEarned(int gold);
  void OnFadedOut() override { Object().Destroy(); }
  void OnCardsButtonClicked() { Screen().OnDrawNewCardsButtonClicked(); }
  void OnUndoButtonClicked() { Screen().OnUndoButtonClicked(); }
  void OnAgainButtonClicked() { Screen().OnAgainButtonClicked(); }
  void OnCloseButtonClicked() override { Screen().OnCloseButtonClicked(); }
  void OnNextButtonClicked() { Screen().OnNextButtonClicked(); }

 private:
  LevelScreen& Screen() const { return *Object().GetAbove<LevelScreen>(); }
  Handle<Label> earned_;
};

}  // namespace Quorvel
