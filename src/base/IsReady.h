#pragma once

#include <future>

namespace Quorvel {

// Whether what another thread works out is there, so that nobody waits for it.
template <class T>
bool IsReady(const std::future<T>& result) {
  return result.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
}

}  // namespace Quorvel
