#pragma once

#include <string_view>

namespace Quorvel::Application {

// Of this build, as servers, the configuration and the player get to see it.
inline constexpr std::string_view Version = "1.0.0";

}  // namespace Quorvel::Application
