#pragma once

#include <cstdint>
#include <string_view>

namespace Quorvel {

// The version of the game as players and servers see it ("1.0.0"), from the top CMakeLists.txt.
std::string_view AppVersion();
// The state of the sources that it was built from, short, for the support; "unknown" outside a repository.
std::string_view SourceRevision();

// The day on which it was built, in UTC milliseconds since 1970. No true clock shows an earlier one.
std::int64_t AppBuildDate();

}  // namespace Quorvel
