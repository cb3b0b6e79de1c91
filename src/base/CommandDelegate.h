#pragma once

#include <concepts>
#include <memory>

namespace Quorvel {

// One tick of a time-stepped command. `deltaTime` holds the seconds it may use, 0 included. It returns true
// when it has finished and leaves the time it did not need in `deltaTime`, which the next command of the same
// tick gets. While it needs further ticks it returns false and normally leaves 0.
//
// Copies share their progress, because several holders may keep the same command. Finished commands start
// over when they are ticked again.
class CommandDelegate {
 public:
  CommandDelegate() = default;
  CommandDelegate(std::nullptr_t) {}
  template <class F>
    requires(!std::same_as<std::remove_cvref_t<F>, CommandDelegate> &&
             std::is_invocable_r_v<bool, std::remove_cvref_t<F>&, double&>)
  CommandDelegate(F&& tick)
      : body_(std::make_shared<Function<std::remove_cvref_t<F>>>(std::forward<F>(tick))) {}

  // Only for a command that is not none.
  bool operator()(double& deltaTime) const { return body_->Tick(deltaTime); }
  explicit operator bool() const { return body_ != nullptr; }
  // Equal are copies, which share their progress.
  friend bool operator==(const CommandDelegate&, const CommandDelegate&) = default;

 private:
  struct Body {
    virtual ~Body() = default;
    virtual bool Tick(double& deltaTime) = 0;
  };
  template <class F>
  struct Function final : Body {
    template <class G>
    explicit Function(G&& tick) : Call(std::forward<G>(tick)) {}
    bool Tick(double& deltaTime) override { return Call(deltaTime); }
    F Call;
  };
  std::shared_ptr<Body> body_;
};

}  // namespace Quorvel
