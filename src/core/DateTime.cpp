#include "core/DateTime.h"

#include <ctime>

#include "base/Clock.h"

namespace Quorvel {
namespace {

std::chrono::seconds OffsetAt(std::time_t moment) {
  std::tm local{};
  return std::chrono::seconds(localtime_r(&moment, &local) ? local.tm_gmtoff : 0);
}

std::time_t Seconds(TimeSpan sinceEpoch) {
  return std::chrono::floor<std::chrono::seconds>(sinceEpoch).count();
}

}  // namespace

DateTime UtcNow() { return DateTime(std::chrono::milliseconds(Clock::UtcNow())); }

LocalDateTime LocalNow() { return ToLocalTime(UtcNow()); }

LocalDateTime ToLocalTime(DateTime moment) {
  return LocalDateTime(moment.time_since_epoch() + OffsetAt(Seconds(moment.time_since_epoch())));
}

DateTime ToUtc(LocalDateTime moment) {
  // The first guess can lie on the other side of a change of the clocks; the second one does not.
  const TimeSpan local = moment.time_since_epoch();
  const TimeSpan guess = local - OffsetAt(Seconds(local));
  return DateTime(local - OffsetAt(Seconds(guess)));
}

}  // namespace Quorvel
