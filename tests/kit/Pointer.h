#pragma once

#include "engine/Engine.h"

// What a player's finger does, for tests: each call steps the engine as often as it needs.
namespace Quorvel {

// The pixel at which an object's middle (its rectangle's, if it has one) is seen.
glm::vec2 PixelOf(SceneObject& object);

void PressAt(Engine& engine, const glm::vec2& pixel);
void MoveTo(Engine& engine, const glm::vec2& pixel);
void Release(Engine& engine, const glm::vec2& pixel);
void TapAt(Engine& engine, const glm::vec2& pixel);
// Throws when something else lies there, or nothing; TapAnyway is for tests of just that.
void Tap(SceneObject& object);
void TapAnyway(SceneObject& object);
// In straight steps, one a frame, and let go at the end unless `holds`.
void Drag(Engine& engine, const glm::vec2& from, const glm::vec2& to, int steps = 10, bool holds = false);
void TurnWheel(Engine& engine, const glm::vec2& pixel, const glm::vec2& turns);
void Type(Engine& engine, std::string_view characters);
void PressKey(Engine& engine, std::string name);  // "Return", "Backspace"; "Back" is the back key

}  // namespace Quorvel
