#pragma once

#include <any>
#include <compare>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "base/Event.h"
#include "base/Routine.h"

namespace Quorvel {

enum class OperationStatus { None, Succeeded, Failed };

struct AssetError {
  std::string Text;
  std::string UnknownKey;  // set when no catalogue has the key that was asked for
};

// One load, download or query that ends on a later frame. Copies name the same operation. An operation that
// is released before its end counts as done and invalid; its completion is still reported, so nobody waits
// for ever.
class AssetOperation {
 public:
  AssetOperation() = default;  // names none: invalid and done

  bool IsValid() const { return state_ && !state_->IsReleased; }
  bool IsDone() const { return !state_ || state_->IsReleased || state_->Status != OperationStatus::None; }
  OperationStatus Status() const { return IsValid() ? state_->Status : OperationStatus::None; }
  double Progress() const { return IsDone() ? 1 : state_->Progress; }  // 0 to 1
  const AssetError* Error() const { return Status() == OperationStatus::Failed ? &state_->Error : nullptr; }
  // As the type that the operation's maker names; none when it is another one or not there (yet).
  template <class T>
  T Result() const {
    const T* result = IsValid() ? std::any_cast<T>(&state_->Result) : nullptr;
    return result ? *result : T();
  }
  // Called once, on the frame in which it ends; on the next one when it has ended already.
  [[nodiscard]] Subscription OnCompleted(std::function<void(const AssetOperation&)> handler) const;

  friend bool operator==(const AssetOperation&, const AssetOperation&) = default;
  friend auto operator<=>(const AssetOperation&, const AssetOperation&) = default;

 private:
  friend class AddressSystem;
  struct State;
  using States = std::vector<std::shared_ptr<State>>;
  struct State {
    OperationStatus Status = OperationStatus::None;
    bool IsReleased = false;
    bool IsReported = false;
    double Progress = 0;
    double Elapsed = 0;
    std::any Result;
    AssetError Error;
    std::string Key;
    Routine Work;                        // what has to come first, as files from a server; may fill the error
    std::function<void(State&)> Finish;  // fills result or error
    Event<const AssetOperation&> Completed;
    std::weak_ptr<States> Waiting;  // the system's list; none after its end
  };
  explicit AssetOperation(std::shared_ptr<State> state) : state_(std::move(state)) {}
  std::shared_ptr<State> state_;
};

}  // namespace Quorvel
