#pragma once

namespace Quorvel {

struct ClassInfo;
class UserProgress;

// Saves know lessons by the names of their classes.
bool WasFTUEHad(const UserProgress& player, const ClassInfo& lesson);
template <class Lesson>
bool WasFTUEHad(const UserProgress& player) {
  return WasFTUEHad(player, Lesson::StaticClass());
}
void HaveFTUE(UserProgress& player, const ClassInfo& lesson);
// As if the player had had all lessons: for scripts and tests that come to see something else.
void HaveAllFTUEs(UserProgress& player);

}  // namespace Quorvel
