#pragma once

#include <cstdint>
#include <functional>

namespace Quorvel {

// The wall clock of the whole program, in UTC milliseconds since 1970. Tests and the debug menu put another
// one in its place; nothing but this reads the system's clock. Frame time comes from the engine instead.
namespace Clock {
std::int64_t UtcNow();
// Milliseconds since some moment, for measuring how long work takes: never set back, never replaced.
std::int64_t Steady();
// The same, the device's sleep included: how long somebody was away.
std::int64_t SinceBoot();
// None restores the system's clock.
void Replace(std::function<std::int64_t()> clock);
}  // namespace Clock

}  // namespace Quorvel
