#pragma once

#include "framework/config/GameConfiguration.h"
#include "framework/DataFramework.h"
#include "meta/boardgame/BoardGame.h"
#include "meta/boardgame/BoardGameSetting.h"
#include "meta/events/EventKinds.h"
#include "meta/events/EventManager.h"
#include "player/Lookups.h"
#include "player/UserProgress.h"

namespace Quorvel {

// Begins the dice board that the game comes with, which players don't get. All services have started, and the
// configuration still has its events.
inline std::shared_ptr<const BoardGame> BeginBoardGame() {
  std::shared_ptr<const BoardGame> event;
  for (const Json& entry : Lookups::Configuration()->events.Items()) {
    if (entry["type"] == "BoardGame")
      event = std::dynamic_pointer_cast<const BoardGame>(FindEventKind(EventTypes::BoardGame)->Read(entry));
  }
  DataFramework::Instance()->EventManager().AddEvent(event);
  BoardGameSetting& state = *Lookups::Progress().BoardGame;
  state.Assign(*event);
  state.Activate(*event, Placements::None, "Test");
  return event;
}

}  // namespace Quorvel
