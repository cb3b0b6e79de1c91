#pragma once

#include "tutorial/FTUE_ExplainBoost.h"
#include "tutorial/GameFTUEBehaviour.h"
#include "tutorial/MenuFTUEBehaviour.h"

// The dice board, in the order in which the player meets it: its first throws, the drops of a level, the bet
// that brings more of them, the next throw, and the chapters.
namespace Quorvel {

class PopupBoardGameBoard;

// A lesson that leads over the board.
class BoardGameFTUE : public MenuFTUEBehaviour {
  COMPONENT_BODY(BoardGameFTUE)
 protected:
  static PopupBoardGameBoard* Board();
  // A board that goes meanwhile takes the lesson with it.
  static Routine WaitOnBoard(std::function<bool(const PopupBoardGameBoard& board)> isDone);
  static Routine WaitForRest();  // until nothing moves on it
  Routine LetThrow(Tutorial::PopupData data);
};

// The board itself begins it.
class FTUE_BoardGame_Step1_1 : public BoardGameFTUE {
  COMPONENT_BODY(FTUE_BoardGame_Step1_1)
 public:
  bool IsRunnable() const override;
  bool CanStartAfter(LevelEndgame::EndgameState) const override { return false; }
  Routine Run() override;

 private:
  Tutorial::PopupData greeting_, moveForward_, success_, startNextLevel_;
};

// The meter of a level. It counts when that level is won.
class FTUE_BoardGame_Step1_2 : public GameFTUEBehaviour {
  COMPONENT_BODY(FTUE_BoardGame_Step1_2)
 public:
  bool IsRunnable() const override;
  Routine Run() override;
  void SetFTUEFinished(const std::string& /*stepId*/) override { IsFinished = true; }
  void ForceFinishFTUE() { GameFTUEBehaviour::SetFTUEFinished("End"); }

  bool IsFinished = false;  // in this level

 private:
  Tutorial::PopupData meter_;
};

// The bet again, as it also brings more drops.
class FTUE_BoardGame_Step1_3 : public BoostFTUE {
  COMPONENT_BODY(FTUE_BoardGame_Step1_3)
 public:
  bool IsRunnable() const override;
};

class FTUE_BoardGame_Step2 : public BoardGameFTUE {
  COMPONENT_BODY(FTUE_BoardGame_Step2)
 public:
  bool IsRunnable() const override;
  Routine Run() override;

 private:
  Tutorial::PopupData reachedADie_, rollADie_, celebrateWin_, keepPlaying_;
};

class FTUE_BoardGame_Step3 : public BoardGameFTUE {
  COMPONENT_BODY(FTUE_BoardGame_Step3)
 public:
  bool IsRunnable() const override;
  Routine Run() override;

 private:
  Tutorial::PopupData requirement_, chapters_;
};

// The two that begin on the map, one after the other. None when neither can.
CommandDelegate TeachBoardGameOnMap();

}  // namespace Quorvel
