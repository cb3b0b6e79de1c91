#pragma once

#include "player/UserDataBehaviour.h"
#include "tests/kit/Complaints.h"
#include "tests/kit/MenuScene.h"
#include "tests/kit/RunningBoardGame.h"

namespace Quorvel {

// The map while the dice board runs.
struct RunningBoard : testing::Test, MenuScene {
  RunningBoard() : Event(BeginBoardGame()) { Open(12); }
  static BoardGameSetting& State() { return *Lookups::Progress().BoardGame; }
  static int Gold() { return Lookups::Wallet().CountOf(GoodTypes::Gold); }

  Complaints Heard;
  std::shared_ptr<const BoardGame> Event;
};

}  // namespace Quorvel
