/*
 * Drives a coroutine by running the command it yielded and resuming it once that has finished.
 * Several commands can pass in one tick, each getting the time that the one before left over.
 */
#include "base/Routine.h"

namespace Quorvel {
CommandDelegate Routine::Advance(bool& ended) {
  ended = !coroutine_ || coroutine_.done();
  if (ended) return {};
  coroutine_.resume();
  promise_type& promise = coroutine_.promise();
  // Taken out of the promise, so it is thrown only once.
  if (promise.Exception) std::rethrow_exception(std::exchange(promise.Exception, nullptr));
  ended = coroutine_.done();
  return std::exchange(promise.Command, {});
}

bool Routine::Tick(double& deltaTime) {
  if (ticking_) throw std::logic_error("A routine cannot be ticked from inside itself.");
  ticking_ = true;
  // Clears the mark even when a command throws.
  struct Leave {
    bool& Ticking;
    ~Leave() { Ticking = false; }
  } leave{ticking_};
  for (;;) {
    if (command_) {
      if (!command_(deltaTime)) return false;
      command_ = {};
    }
    bool ended = false;
    command_ = Advance(ended);
    if (ended) return true;
    if (!command_) {  // goes on at the next tick
      deltaTime = 0;
      return false;
    }
  }
}

Routine::operator CommandDelegate() && {
  return [routine = std::move(*this)](double& deltaTime) mutable { return routine.Tick(deltaTime); };
}

}  // namespace Quorvel
