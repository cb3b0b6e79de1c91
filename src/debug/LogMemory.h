#pragma once

#include <deque>
#include <memory>
#include <vector>

#include "base/Log.h"

namespace Quorvel {

// The last lines of the log, whichever thread has written them.
class LogMemory {
 public:
  LogMemory();
  std::vector<LogLine> Lines() const;
  int Count() const;  // of all lines so far: whoever shows them looks again when this grows

 private:
  static constexpr std::size_t mostLines = 100;
  struct Kept;
  std::shared_ptr<Kept> kept_;  // a line may arrive while this object ends
  Subscription listener_;
};

}  // namespace Quorvel
