#include "base/Clock.h"

namespace Quorvel {
namespace {

std::mutex replacementLock;
std::function<std::int64_t()> replacement;

}  // namespace

std::int64_t Clock::UtcNow() {
  {
    const std::lock_guard lock(replacementLock);
    if (replacement) return replacement();
  }
  const auto now = std::chrono::system_clock::now().time_since_epoch();
  return std::chrono::duration_cast<std::chrono::milliseconds>(now).count();
}

void Clock::Replace(std::function<std::int64_t()> clock) {
  const std::lock_guard lock(replacementLock);
  replacement = std::move(clock);
}

}  // namespace Quorvel
