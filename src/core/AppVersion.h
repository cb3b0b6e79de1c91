#pragma once

#include <string_view>

namespace Quorvel {

// The version of the game as players and servers see it ("1.0.0"), from the top CMakeLists.txt.
std::string_view AppVersion();

}  // namespace Quorvel
