#pragma once

#include "framework/config/GameConfiguration.h"
#include "meta/boardgame/BoardGame.h"
#include "meta/boardgame/BoardGameSetting.h"
#include "meta/events/EventKinds.h"
#include "meta/events/EventManager.h"
#include "player/UserDataBehaviour.h"
#include "tests/kit/Complaints.h"
#include "tests/kit/MenuScene.h"

namespace Quorvel {

// The menu while the dice board runs that the game comes with, begun by hand.
struct RunningBoard : testing::Test, MenuScene {
  RunningBoard() {
    for (const Json& entry : Lookups::Configuration()->events.Items()) {
      if (entry["type"] == "BoardGame")
        Event = std::dynamic_pointer_cast<const BoardGame>(FindEventKind(EventTypes::BoardGame)->Read(entry));
    }
    Open(12);
    DataFramework::Instance()->EventManager().AddEvent(Event);
    State().Assign(*Event);
    State().Activate(*Event, Placements::None, "Test");
  }
  static BoardGameSetting& State() { return *Lookups::Progress().BoardGame; }
  static int Gold() { return Lookups::Wallet().CountOf(GoodTypes::Gold); }

  Complaints Heard;
  std::shared_ptr<const BoardGame> Event;
};

}  // namespace Quorvel
