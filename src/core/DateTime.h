#pragma once

#include <chrono>
#include <cstdint>

namespace Quorvel {

// Moments in steps of 100 nanoseconds, from year 1 to 9999. UTC moments and the device's wall-clock time are
// different types, so that nobody compares one with the other. Stored and sent times are mostly milliseconds
// since 1970 (Extension::ToUnixMS, Extension::ToDateTime); a few are ticks since year 1.
using TimeSpan = std::chrono::duration<std::int64_t, std::ratio<1, 10'000'000>>;
template <class Clock>
using MomentOf = std::chrono::time_point<Clock, TimeSpan>;
using DateTime = MomentOf<std::chrono::system_clock>;
using LocalDateTime = MomentOf<std::chrono::local_t>;

DateTime UtcNow();  // from Clock, so tests can set it
LocalDateTime LocalNow();
// By the time zone of the device at that moment.
LocalDateTime ToLocalTime(DateTime moment);
DateTime ToUtc(LocalDateTime moment);

// Ticks since the beginning of year 1.
inline constexpr std::int64_t TicksBefore1970 = 621'355'968'000'000'000;
inline constexpr std::int64_t MaxTicks = 3'155'378'975'999'999'999;
template <class Clock>
constexpr std::int64_t ToTicks(MomentOf<Clock> moment) {
  return moment.time_since_epoch().count() + TicksBefore1970;
}
template <class Moment = DateTime>
constexpr Moment FromTicks(std::int64_t ticks) {
  return Moment(TimeSpan(ticks - TicksBefore1970));
}

}  // namespace Quorvel
