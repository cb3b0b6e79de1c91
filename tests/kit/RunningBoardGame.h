#pragma once

#include "meta/boardgame/BoardGame.h"
#include "meta/boardgame/BoardGameSetting.h"
#include "player/UserProgress.h"
#include "tests/kit/RunningEvent.h"

namespace Quorvel {

inline std::shared_ptr<const BoardGame> BeginBoardGame() {
  return BeginEvent<BoardGame>(EventTypes::BoardGame, *Lookups::Progress().BoardGame);
}

}  // namespace Quorvel
