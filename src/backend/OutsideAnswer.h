#pragma once

#include <functional>
#include <memory>
#include <utility>

#include "core/Logger.h"
#include "core/services/MainThreadDispatcher.h"

namespace Quorvel {

// Makes a callback safe to be given to services outside: whatever thread they answer on, and however often,
// it comes once and on the main thread.
template <class... A>
std::function<void(A...)> OnceOnMainThread(std::function<void(A...)> answer) {
  const auto rest = std::make_shared<std::function<void(A...)>>(std::move(answer));
  return [rest](A... arguments) {
    const auto give = [rest, ... arguments = std::move(arguments)] {
      if (const auto answer = std::exchange(*rest, nullptr)) answer(arguments...);
    };
    IMainThreadDispatcher* dispatcher =
        Logger::IsMainThread() ? nullptr : Service<IMainThreadDispatcher>::Get();
    dispatcher ? dispatcher->Enqueue(give) : give();
  };
}

}  // namespace Quorvel
