#pragma once

#include "engine/scene/Component.h"
#include "model/GameTypes.h"

namespace Quorvel {

// Stands for the manager of the live events: none runs.
class EventManager : public Component {
  COMPONENT_BODY(EventManager)
 public:
  std::optional<WinStreakType> CurrentWinStreakType() const { return {}; }
  void FireGardenAnalytics() {}
};

}  // namespace Quorvel
