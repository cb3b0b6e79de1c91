#pragma once

#include <memory>
#include <optional>

namespace Quorvel {

// What somebody outside will say: a server, a provider, another popup. Copies share it, so the callback keeps
// one and the flow that waits another:
//
//   Answer<bool> answer;
//   server.Ask([answer](bool isFine) { answer.Give(isFine); });
//   co_yield WaitFor(answer, 10);
//   if (!answer.Get()) ...  // nothing came in time
template <class T>
class Answer {
 public:
  // The first one counts; those that come twice, or after the wait was given up, change nothing.
  void Give(T value) const {
    if (!state_->IsClosed) state_->Value = std::move(value);
    state_->IsClosed = true;
  }
  void Refuse() const { state_->IsClosed = true; }  // whatever comes from now on is too late
  const T* Get() const { return state_->Value ? &*state_->Value : nullptr; }
  bool HasCome() const { return state_->Value.has_value(); }

 private:
  struct State {
    std::optional<T> Value;
    bool IsClosed = false;
  };
  std::shared_ptr<State> state_ = std::make_shared<State>();
};

}  // namespace Quorvel
