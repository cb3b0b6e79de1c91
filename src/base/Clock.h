#pragma once

#include <cstdint>
#include <functional>

namespace Quorvel {

// The wall clock of the whole program, in UTC milliseconds since 1970. Tests put another one in its place;
// only dates of files keep to the system's clock. Frame time comes from the engine instead.
namespace Clock {
std::int64_t UtcNow();
// Milliseconds since some moment, for measuring how long work takes: never set back.
std::int64_t Steady();
// The same, the device's sleep included: how long somebody was away.
std::int64_t SinceBoot();
// None restores the system's clock.
void Replace(std::function<std::int64_t()> clock);
// The same for the steady ones, for a game that plays faster than time passes.
void ReplaceSteady(std::function<std::int64_t()> clock);
}  // namespace Clock

// What may be asked for again only after a pause, in milliseconds of that clock. A moment that lies further
// away than the pause was noted by a clock that ran ahead, and doesn't count.
class NotBefore {
 public:
  NotBefore() = default;                                                                  // due at once
  NotBefore(std::int64_t moment, std::int64_t pause) : moment_(moment), pause_(pause) {}  // as it was stored

  void Wait(std::int64_t pause) { *this = {Clock::UtcNow() + pause, pause}; }
  std::int64_t Left() const;  // none when it is due
  bool IsDue() const { return Left() == 0; }

 private:
  std::int64_t moment_ = 0, pause_ = 0;
};

}  // namespace Quorvel
