#pragma once

#include <functional>
#include <optional>

#include "base/Event.h"
#include "engine/scene/Component.h"
#include "model/definitions/GameDefinition.h"
#include "model/GameTypes.h"
#include "model/results/LevelEndgame.h"

// Stands for the tutorials: none is there to run.
namespace Quorvel {

class FTUEBehaviour : public Component {
  COMPONENT_BODY(FTUEBehaviour)
};

// A step that runs inside a level.
class GameFTUEBehaviour : public FTUEBehaviour {
  COMPONENT_BODY(GameFTUEBehaviour)
 public:
  virtual std::optional<int> RunOnLevelNumber() const { return {}; }
  virtual GameConstraints Constraints() const { return GameConstraints::None; }
  virtual bool CanStartWithDefinition(const GameDefinition&) const { return true; }
};

// Explains the board game inside a level.
class FTUE_BoardGame_Step1_2 : public GameFTUEBehaviour {
  COMPONENT_BODY(FTUE_BoardGame_Step1_2)
 public:
  bool IsFinished = false;
  void ForceFinishFTUE() { IsFinished = true; }
};

// A step that runs on the map.
class MenuFTUEBehaviour : public FTUEBehaviour {
  COMPONENT_BODY(MenuFTUEBehaviour)
 public:
  virtual bool CanStartAfter(LevelEndgame::EndgameState) const { return true; }
  virtual void Prepare() {}
};

// The first level, in which a new player learns the game.
class FTUE_LevelOne : public GameFTUEBehaviour {
  COMPONENT_BODY(FTUE_LevelOne)
 public:
  static FTUE_LevelOne* Instance() { return nullptr; }
};

class FTUEManager {
 public:
  static FTUEManager& Instance();
  Event<> OnFTUEStarted;

  FTUEBehaviour* CurrentFTUE() const { return nullptr; }
  bool CanStartFTUE(const FTUEBehaviour&, bool /*force*/, bool /*within*/ = false) const { return false; }
  bool TryStartFTUE(FTUEBehaviour&, bool /*force*/, std::function<void()> /*postFtueAction*/ = {}) {
    return false;
  }
  // What a running tutorial waits for; the back key passes some of that.
  bool IsWithinMapContainersRun = false;  // the map shows what changed with a level
  bool IsWithinFTUE() const { return false; }
  bool IsWaitingForPopupClick() const { return false; }
  bool IsWaitingOnSingleInterceptor() const { return false; }
  bool IsWaitingForInterception() const { return false; }
  bool IsGameBlocked() const { return false; }
  void PassPopupWaitByBackButton() {}
  void PassSingleInterceptor() {}
  void PauseCurrentFTUE() {}
  void UnpauseCurrentFTUE() {}
  void AbortCurrentFTUE(bool /*skip*/) {}
};

}  // namespace Quorvel
