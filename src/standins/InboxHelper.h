#pragma once

#include <optional>

#include "commands/Commands.h"
#include "engine/scene/Component.h"
#include "model/results/LevelEndgame.h"

namespace Quorvel {

// Stands for what waits to be shown between levels, such as gifts and events that begin: nothing does.
class InboxHelper : public Component {
  COMPONENT_BODY(InboxHelper)
 public:
  CommandDelegate ShowPopupsAfterGame(std::optional<LevelEndgame::EndgameState>) { return Commands::None(); }
  CommandDelegate ShowNotificationPopupsAfterGame() { return Commands::None(); }
  void ReturnToMainMenuAfterGame() {}
};

}  // namespace Quorvel
