#pragma once

#include <gtest/gtest.h>

#include <mutex>

#include "base/Log.h"

namespace Quorvel {

// Collects what the code complains about: failed assertions, warnings and errors. Those that a test does not
// take fail it.
struct Complaints {
  std::vector<std::string> Lines;
  std::mutex Lock;  // levels may be played on several threads
  Subscription Ear = Log::Listen([this](const LogLine& line) {
    const std::lock_guard guard(Lock);
    if (line.Channel != LogChannel::Message) Lines.push_back(line.Text);
  });
  Complaints() { Log::SetEcho(false); }
  std::string Take() {  // the first one, or nothing
    const std::string first = Lines.empty() ? "" : Lines.front();
    Lines.clear();
    return first.substr(0, first.find('\n'));
  }
  std::vector<std::string> TakeAll() {  // the first line of each
    const std::lock_guard guard(Lock);
    for (std::string& line : Lines) line = line.substr(0, line.find('\n'));
    return std::exchange(Lines, {});
  }
  ~Complaints() {
    Log::SetEcho(true);
    if (!Lines.empty()) ADD_FAILURE() << Lines.size() << " complaints, first: " << Lines.front();
  }
};

}  // namespace Quorvel
