#pragma once

#include <span>

#include "base/CommandDelegate.h"
#include "model/results/LevelEndgame.h"

namespace Quorvel {

// The moments at which the map shows popups by itself. InboxHelper knows when they come, except for those
// after a level, which MapsPage runs.
enum class PopupGroup {
  SceneTransition,  // from the title or a level to the map
  Launch,           // from the title, behind the group above
  Idle,             // nothing else happens on the map
  MenuFocus,        // the player comes back to the program and finds the map
  AfterLevel,
  AfterContainers,  // the map's buttons have shown what a won level brought
  NewWorld          // the last level of a world is won
};

struct PopupMoment {
  PopupGroup Group{};
  std::optional<LevelEndgame::EndgameState> LevelEnd{};  // after a level
};

// One kind of popup. The command decides when its turn comes whether anything is due, credits what there is
// to credit before it shows anything, and ends when the popup has ended, in whichever way.
struct PopupRow {
  std::string_view Name;
  CommandDelegate (*Show)(const PopupMoment& moment);
};

// A feature adds its kind to the lists in PopupTable.cpp.
std::span<const PopupRow> RowsOf(PopupGroup group);
// All that is due, one after another. A row that fails costs only itself.
CommandDelegate ShowPopups(const PopupMoment& moment);

}  // namespace Quorvel
