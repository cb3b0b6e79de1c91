#pragma once

#include "engine/scene/Component.h"
#include "model/GameTypes.h"

namespace Quorvel {

// Stands for the manager of the live events: none runs.
class EventManager : public Component {
  COMPONENT_BODY(EventManager)
 public:
  std::optional<WinStreakType> CurrentWinStreakType() const { return {}; }
  // The streak's own question before a level is left; the player hears nothing without a streak.
  void AskBeforeQuit(WinStreakType, const std::function<void()>& continueAction,
                     const std::function<void()>& /*quitAction*/) {
    continueAction();
  }
  void FireGardenAnalytics() {}
};

}  // namespace Quorvel
