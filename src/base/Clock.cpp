/*
 * Gives the time from the system, unless a replacement is set: one for the wall clock, another
 * shared by both steady ones. Each call checks anew, so a change counts at once.
 */
#include "base/Clock.h"

#include <ctime>

namespace Quorvel {
namespace {

class Replacement {
 public:
  void Set(std::function<std::int64_t()> clock) {
    const std::lock_guard lock(lock_);
    clock_ = std::move(clock);
    isThere_ = clock_ != nullptr;
  }
  std::optional<std::int64_t> Now() {
    if (!isThere_) return std::nullopt;
    // The flag may have changed since it was read, so the function is checked again under the
    // lock. It also runs under it, and so must not ask for or replace the same clock.
    const std::lock_guard lock(lock_);
    return clock_ ? std::optional(clock_()) : std::nullopt;
  }

 private:
  std::atomic<bool> isThere_ = false;  // spares the lock where many threads ask for the time
  std::mutex lock_;
  std::function<std::int64_t()> clock_;
} wall, steady;

template <class C>
std::int64_t NowBy() {
  return std::chrono::duration_cast<std::chrono::milliseconds>(C::now().time_since_epoch()).count();
}

}  // namespace

std::int64_t Clock::UtcNow() {
  const auto now = wall.Now();
  return now ? *now : NowBy<std::chrono::system_clock>();
}

std::int64_t Clock::Steady() {
  const auto now = steady.Now();
  return now ? *now : NowBy<std::chrono::steady_clock>();
}

std::int64_t Clock::SinceBoot() {
  if (const auto now = steady.Now()) return *now;
  timespec now{};
  return clock_gettime(CLOCK_BOOTTIME, &now) == 0 ? now.tv_sec * 1'000 + now.tv_nsec / 1'000'000 : Steady();
}

void Clock::Replace(std::function<std::int64_t()> clock) { wall.Set(std::move(clock)); }
void Clock::ReplaceSteady(std::function<std::int64_t()> clock) { steady.Set(std::move(clock)); }

std::int64_t NotBefore::Left() const {
  const std::int64_t now = Clock::UtcNow();
  // With moment 10000 and pause 3000, a clock at 8000 leaves 2000; one at 6000 is before 7000,
  // further off than the pause, and leaves 0.
  return now < moment_ && moment_ - pause_ <= now ? moment_ - now : 0;
}

}  // namespace Quorvel
