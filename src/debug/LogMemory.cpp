/*
 * Keeps the newest hundred log lines under a lock, while an atomic counter lets readers notice new
 * ones without copying.
 */
#include "debug/LogMemory.h"

#include <atomic>
#include <mutex>

namespace Quorvel {

struct LogMemory::Kept {
  std::mutex Lock;
  std::deque<LogLine> Lines;
  std::atomic<int> Count = 0;
};

LogMemory::LogMemory() : kept_(std::make_shared<Kept>()) {
  listener_ = Log::Listen([kept = kept_](const LogLine& line) {
    const std::lock_guard lock(kept->Lock);
    kept->Lines.push_back(line);
    if (kept->Lines.size() > mostLines) kept->Lines.pop_front();
    ++kept->Count;
  });
}

std::vector<LogLine> LogMemory::Lines() const {
  const std::lock_guard lock(kept_->Lock);
  return {kept_->Lines.begin(), kept_->Lines.end()};
}

int LogMemory::Count() const { return kept_->Count; }

}  // namespace Quorvel
