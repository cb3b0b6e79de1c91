#pragma once

#include <functional>

#include "model/results/LevelEndgame.h"

namespace Quorvel {

// What stands around the level on its screen. It is put back when a level ends.
class IGameUIHandler {
 public:
  virtual ~IGameUIHandler() = default;
  virtual void Reset() = 0;
};

// Plays the player's current level, as the menu sees it.
class ILevelController {
 public:
  using OnEnd = std::function<void(std::shared_ptr<LevelEndgame>)>;

  virtual ~ILevelController() = default;
  // The action comes once: when an aborted level ends, or when the popup at the end of a won or lost one is
  // done.
  virtual void StartCurrentLevel(OnEnd levelEndgameAction, int currentBooster) = 0;
  virtual void SetGameTexture() = 0;  // the world's background
  virtual void ResetView() = 0;
  virtual void SetGameUIHandler(IGameUIHandler*) {}
};

}  // namespace Quorvel
