#pragma once

#include "base/Clock.h"

namespace Quorvel {

// Time stands still until the test moves it on. As a base before the game's services, which ask for the time
// at once.
struct StoppedClock {
  static constexpr std::int64_t Minute = 60'000, Hour = 60 * Minute, Day = 24 * Hour;

  explicit StoppedClock(std::int64_t now) : Now(now) {
    Clock::Replace([this] { return Now; });
  }
  ~StoppedClock() { Clock::Replace({}); }
  StoppedClock(const StoppedClock&) = delete;

  std::int64_t Now;  // UTC milliseconds
};

}  // namespace Quorvel
