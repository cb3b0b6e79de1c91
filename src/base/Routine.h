#pragma once

#include <coroutine>
#include <exception>
#include <utility>

#include "base/CommandDelegate.h"

namespace Quorvel {

// A flow written as a coroutine: each co_yield hands out a command and goes on once that has finished. A
// yielded none waits for the next tick; a yielded Routine runs as a part of this one.
//
//   Routine StockView::ShowDrawCard(std::shared_ptr<DrawCard> draw) {
//     co_yield FlipAndMove(draw->CardId);
//     co_yield Do([this] { RefreshButton(); });
//   }
//
// Nothing runs before the first tick. Pass arguments by value: a reference would outlive its object. A lambda
// with captures must not be a coroutine itself, as the captures die with the lambda.
class [[nodiscard]] Routine {
 public:
  struct promise_type;
  using Coroutine = std::coroutine_handle<promise_type>;

  Routine() = default;
  explicit Routine(Coroutine coroutine) : coroutine_(coroutine) {}
  Routine(Routine&& other) noexcept
      : coroutine_(std::exchange(other.coroutine_, {})), command_(std::move(other.command_)) {}
  Routine& operator=(Routine&& other) noexcept {
    if (this != &other) {
      Drop();
      coroutine_ = std::exchange(other.coroutine_, {});
      command_ = std::move(other.command_);
    }
    return *this;
  }
  ~Routine() { Drop(); }
  explicit operator bool() const { return static_cast<bool>(coroutine_); }

  // Runs to the next co_yield and returns its command; `ended` tells whether there is none any more.
  // Rethrows what the coroutine threw, which also ends it.
  CommandDelegate Advance(bool& ended);

  // The tick contract of CommandDelegate over the whole flow. Ticking it from inside itself throws.
  bool Tick(double& deltaTime);

  // Ready to run once, as a command.
  operator CommandDelegate() &&;

 private:
  void Drop() {
    if (coroutine_) std::exchange(coroutine_, {}).destroy();
  }
  Coroutine coroutine_;
  CommandDelegate command_;
  bool ticking_ = false;
};

struct Routine::promise_type {
  CommandDelegate Command;
  std::exception_ptr Exception;
  Routine get_return_object() { return Routine(Coroutine::from_promise(*this)); }
  std::suspend_always initial_suspend() noexcept { return {}; }
  std::suspend_always final_suspend() noexcept { return {}; }
  std::suspend_always yield_value(CommandDelegate command) {
    Command = std::move(command);
    return {};
  }
  void return_void() {}
  void unhandled_exception() { Exception = std::current_exception(); }
};

}  // namespace Quorvel
