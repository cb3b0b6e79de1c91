#pragma once

#include <functional>

#include "core/services/Service.h"

namespace Quorvel {

// Hands work from any thread to the main thread, which runs it in order once per frame.
class IMainThreadDispatcher {
 public:
  virtual ~IMainThreadDispatcher() = default;
  virtual void Enqueue(std::function<void()> action) = 0;
};

}  // namespace Quorvel
