#pragma once

#include "base/Random.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/UiImage.h"
#include "meta/boardgame/BoardGameAddressable.h"
#include "meta/boardgame/BoardPathView.h"
#include "meta/boardgame/DiceBoard.h"
#include "presentation/popups/PopupBase.h"
#include "ui/widgets/Countdown.h"
#include "ui/widgets/Indicator.h"
#include "ui/widgets/Resizers.h"
#include "ui/widgets/YieldButton.h"
#include "view/Highlightable.h"

namespace Quorvel {

class BoardProgressionItemUI;

// The dice board: the player throws dice, and the figure hops over the stones to whatever lies there. What it
// plays has been decided and paid before (DiceBoard), so it may end at any moment; the next opening goes on
// from there.
class PopupBoardGameBoard : public PopupBase {
  COMPONENT_BODY(PopupBoardGameBoard)
 public:
  bool IsClosable() const override { return !IsShowingAnimation(); }
  // Not without a board that can be played.
  bool CanBeOpened(const PopupData& popupData, PopupSkipResponse& skipResponse) override;
  void PrewarmAssets(const PopupData& popupData, std::function<void()> onComplete) override;
  void ReleaseAssets() override;
  void SetData(const PopupData& popupData) override;
  void Restore() override;
  void OnCloseButtonClicked() override;
  void OnInfoButtonClicked();

  // What the board's lessons wait for and point at.
  bool IsShowingAnimation() const { return showingAnimations_.IsHeld(); }  // a turn, the opening, a new board
  bool IsPlayerInRollAction() const { return rolling_.IsHeld(); }          // from the roll to the turn's end
  bool IsPlayerStepping() const { return stepping_.IsHeld(); }             // until what lies there is paid
  bool IsInFinshedLine() const { return DiceBoard::Current().IsInFinshedLine(); }
  bool CanShowFTUE1_Step1() const { return IsBeforeStep(0); }
  bool CanShowFTUE1_Step2() const { return IsBeforeStep(1); }
  YieldButton& RollDiceButton() const { return *rollDiceButton_; }
  UiButton& CloseButton() const { return *closeButton_; }
  View::Highlightable& ChapterPanel() const { return *chapterPanel_; }

 protected:
  void OnWake() override;
  void OnFrame() override;

 private:
  // --- the board (PopupBoardGameBoard.cpp)
  std::string BackgroundAddress(int chapter) const;
  bool CloseWithoutBoard();
  void LoadBackground();
  void ShowChapter();
  void PlaceSlides(float share);
  Routine Open(bool slidesIn);
  bool BuildBoard();  // as it is saved; true when its stones still have to rise
  Routine RevealBoard(bool isFresh);
  void SpawnPlayer(int tile);
  Busy ShowAnimation();

  // --- a turn (BoardTurn.cpp)
  Routine RollDice();
  Routine PlayTurn(int from, int roll);
  Routine MoveOn(int steppingFrom, Busy stepping = {});
  Routine TakeReward(int step);
  Routine ShowReward(Handle<BoardTile> tile, Bundle reward);
  Routine RestartLap(int from);
  Routine CompleteBoard(int from, DiceBoard::LapEnd end);
  CommandDelegate LeaveBoard(int from);
  CommandDelegate LiftDie(float height, float scale, double seconds, const CommandEase& ease);
  Busy BorrowPlayerBar();
  // Holds the chapter's gold back at once, and shows it when it runs.
  static CommandDelegate ShowOverview(const DiceBoard::LapEnd& end);
  Routine Trip();

  // --- dice (BoardDice.cpp)
  void UpdateDiceAmount();
  void UpdateDiceButtons();
  Routine BuyDice();

  // --- lessons (BoardLessons.cpp)
  bool IsInFTUE() const;
  std::span<const FTUE_Step> LessonSteps() const;  // what it arranges on this board
  bool IsBeforeStep(std::size_t step) const;
  void EnablePossibleFTUE();
  void StartFTUE1();
  void StartFTUE3();
  Routine ShowOverviewLater();
  void AbortChapterLesson();
  CommandDelegate WaitForLessons() const;

  Handle<YieldButton> tripButton_, rollDiceButton_, buyDiceButton_;
  Handle<UiButton> closeButton_, infoButton_;
  Handle<Indicator> diceAmountIndicator_;
  Handle<SceneObject> progressionLayout_, diceTarget_, diceTransform_, noDice_;
  Handle<UiImage> titleImage_, itemsBackImage_;
  Handle<UiRawImage> background_;
  Handle<RawImageResizer> backgroundResizer_;
  Handle<BoardPathView> pathBoard_;
  Handle<Animator> diceAnimator_;
  Handle<UiRect> dicePlacement_, slideTop_, slideLeft_, slideRight_, slideBottom_;
  Handle<View::Highlightable> chapterPanel_;
  Handle<Label> goldReward_;
  Handle<Countdown> timeLeft_;
  TemplateRef progressionItem_;

  std::shared_ptr<const BoardGame> event_;  // of this show, as are its pictures
  std::shared_ptr<const BoardGameAddressable> addressable_;
  std::vector<Handle<BoardProgressionItemUI>> boardProgressionItems_;
  Rolls rolls_;
  Random random_;
  BusyFlag showingAnimations_, rolling_, stepping_;
  bool isOver_ = false;  // the event has ended; the popup closes when nothing moves
  Subscription ended_;
};

}  // namespace Quorvel
