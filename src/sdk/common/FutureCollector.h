#pragma once

#include "sdk/common/Future.h"

// Several futures as one.
namespace Kelvora {

// In the order in which they ended.
template <class T>
struct FutureCollectorValue {
  std::vector<T> Completed;
  std::vector<Error> Exceptions;
};
template <>
struct FutureCollectorValue<void> {
  int Completed = 0;
  std::vector<Error> Exceptions;
};
template <class T>
struct FutureCollectorException : std::runtime_error {
  explicit FutureCollectorException(FutureCollectorValue<T> value)
      : std::runtime_error("One or more futures threw exceptions"), Value(std::move(value)) {}
  FutureCollectorValue<T> Value;
};

// Waits for all that were added, whatever becomes of them, and fails only then:
//
//   const auto all = FutureCollector<int>(executor).Add(first).Add(second).Build();
template <class T>
class FutureCollector {
 public:
  explicit FutureCollector(Executor& executor) : set_(std::make_shared<Set>(executor)) {}

  FutureCollector& Add(const Future<T>& future) {
    if (set_->IsBuilt) throw std::invalid_argument("Cannot call Add() after Build().");
    ++set_->Total;
    const auto succeeded = [&] {
      if constexpr (std::is_void_v<T>) {
        return future.Then([set = set_] { ++set->Value.Completed; });
      } else {
        return future.Then([set = set_](const T& value) { set->Value.Completed.push_back(value); });
      }
    }();
    static_cast<void>(
        succeeded.Catch([set = set_](Error error) { set->Value.Exceptions.push_back(std::move(error)); }));
    future.Finally([set = set_] { set->Check(); });
    return *this;
  }
  FutureCollector& Add(const std::vector<Future<T>>& futures) {
    for (const Future<T>& future : futures) Add(future);
    return *this;
  }
  Future<FutureCollectorValue<T>> Build() {
    set_->IsBuilt = true;
    set_->Check();
    return set_->All.GetFuture();
  }

 private:
  struct Set {
    explicit Set(Executor& executor) : All(executor) {}
    void Check() {
      if (!IsBuilt || All.IsDone()) return;
      std::size_t ended = Value.Exceptions.size();
      if constexpr (std::is_void_v<T>) {
        ended += static_cast<std::size_t>(Value.Completed);
      } else {
        ended += Value.Completed.size();
      }
      if (ended != Total) return;
      if (Value.Exceptions.empty()) {
        All.Set(std::move(Value));
      } else {
        All.Fail(std::make_exception_ptr(FutureCollectorException<T>(std::move(Value))));
      }
    }
    Promise<FutureCollectorValue<T>> All;
    FutureCollectorValue<T> Value;
    std::size_t Total = 0;
    bool IsBuilt = false;
  };
  std::shared_ptr<Set> set_;
};

template <class T>
Future<FutureCollectorValue<T>> AllOf(Executor& executor, const std::vector<Future<T>>& futures) {
  return FutureCollector<T>(executor).Add(futures).Build();
}

// func(a, b) of what both give, or the first failure.
template <class A, class B, class F>
auto Fold(const Future<A>& me, const Future<B>& other, F func) {
  return me.Then([other, func = std::move(func)](const A& a) {
    return other.Then([a, func](const B& b) { return func(a, b); });
  });
}

// The fallback in place of a failure, or of a future that nobody has: a value, a future, or a function that
// gives one of them and is called only when it is needed.
template <class T, class F>
Future<T> ChainCatch(Executor& executor, const std::optional<Future<T>>& future, F fallback) {
  const auto use = [fallback = std::move(fallback)] {
    if constexpr (std::is_invocable_v<const F&>) {
      return fallback();
    } else {
      return fallback;
    }
  };
  if (future) return future->Recover([use](const Error&) { return use(); });
  const Promise<T> promise(executor);
  promise.Complete(use);
  return promise.GetFuture();
}

// Runs the action once, after a success or a failure, and passes either on. What it throws takes their place.
template <class T, class F>
Future<T> OnComplete(const Future<T>& future, F action) {
  const auto once = [action = std::move(action), isDue = std::make_shared<bool>(true)] {
    if (std::exchange(*isDue, false)) action();
  };
  const Future<T> succeeded = [&] {
    if constexpr (std::is_void_v<T>) {
      return future.Then(once);
    } else {
      return future.Then([once](const T& value) {
        once();
        return value;
      });
    }
  }();
  return succeeded.Catch([once](const Error&) { once(); });
}

}  // namespace Kelvora
