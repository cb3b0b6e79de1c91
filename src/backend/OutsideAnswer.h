#pragma once

#include <functional>
#include <memory>
#include <utility>

#include "core/Logger.h"
#include "core/services/MainThreadDispatcher.h"

namespace Quorvel {

// For callbacks from other threads. What comes when the game has ended is dropped.
inline void OnMainThread(std::function<void()> action) {
  if (Logger::IsMainThread()) {
    action();
  } else if (auto* dispatcher = Service<IMainThreadDispatcher>::Get()) {
    dispatcher->Enqueue(std::move(action));
  }
}

// Makes a callback safe to be given to services outside: whatever thread they answer on, and however often,
// it comes once and on the main thread.
template <class... A>
std::function<void(A...)> OnceOnMainThread(std::function<void(A...)> answer) {
  const auto rest = std::make_shared<std::function<void(A...)>>(std::move(answer));
  return [rest](A... arguments) {
    OnMainThread([rest, ... arguments = std::move(arguments)] {
      if (const auto answer = std::exchange(*rest, nullptr)) answer(arguments...);
    });
  };
}

}  // namespace Quorvel
