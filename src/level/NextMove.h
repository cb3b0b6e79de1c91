#pragma once

#include "level/GameController.h"

// A level that plays itself, as a calm finger does: for scripts, tests and developers.
namespace Quorvel {

// Everything has come to rest and no lesson is speaking; or one waits for a tap.
bool IsReadyForMove(const GameController& game);

// What a finger taps next in a level: what a lesson waits for, else a card that can be played, else the
// stock. None when there is nothing.
SceneObject* NextMove(const GameController& game);

// Closes the offer of new cards for an ad, where one is open: who plays by itself buys them.
bool DeclineAdForCards();

// Where it taps, in pixels of the window.
glm::vec2 MiddleOf(const SceneObject& object);

}  // namespace Quorvel
