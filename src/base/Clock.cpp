#include "base/Clock.h"

#include <ctime>

namespace Quorvel {
namespace {

std::atomic<bool> isReplaced = false;  // spares the lock where many threads ask for the time
std::mutex replacementLock;
std::function<std::int64_t()> replacement;

}  // namespace

std::int64_t Clock::UtcNow() {
  if (isReplaced) {
    const std::lock_guard lock(replacementLock);
    if (replacement) return replacement();
  }
  const auto now = std::chrono::system_clock::now().time_since_epoch();
  return std::chrono::duration_cast<std::chrono::milliseconds>(now).count();
}

std::int64_t Clock::Steady() {
  const auto now = std::chrono::steady_clock::now().time_since_epoch();
  return std::chrono::duration_cast<std::chrono::milliseconds>(now).count();
}

std::int64_t Clock::SinceBoot() {
  timespec now{};
  return clock_gettime(CLOCK_BOOTTIME, &now) == 0 ? now.tv_sec * 1'000 + now.tv_nsec / 1'000'000 : Steady();
}

void Clock::Replace(std::function<std::int64_t()> clock) {
  const std::lock_guard lock(replacementLock);
  replacement = std::move(clock);
  isReplaced = replacement != nullptr;
}

std::int64_t NotBefore::Left() const {
  const std::int64_t now = Clock::UtcNow();
  return now < moment_ && moment_ - pause_ <= now ? moment_ - now : 0;
}

}  // namespace Quorvel
