#pragma once

#include <string_view>

namespace Quorvel {

class UserProgress;

// Whether nothing needs to wait for this lesson any more: the player had it, or this program doesn't have it.
// Lessons are known by the names of their classes.
bool WasFTUEHad(const UserProgress& player, std::string_view name);
// As if the player had had all lessons: for scripts and tests that come to see something else.
void HaveAllFTUEs(UserProgress& player);

}  // namespace Quorvel
