#pragma once

#include <optional>
#include <utility>

namespace Kelvora {

// Keeps code from running inside itself. No lock: it is for one thread.
class ReentranceProtect {
 public:
  bool InSection() const { return inSection_; }

  // From within itself it gives the default, which may be a function.
  template <class F, class D>
  std::invoke_result_t<F&> Execute(F section, D defaultValue) {
    if (inSection_) {
      if constexpr (std::is_invocable_v<D&>) {
        return defaultValue();
      } else {
        return defaultValue;
      }
    }
    const Section inside(inSection_);
    return section();
  }
  template <class F>
  void Execute(F section) {
    if (inSection_) return;
    const Section inside(inSection_);
    section();
  }

 private:
  struct Section {
    explicit Section(bool& flag) : Flag(flag) { Flag = true; }
    ~Section() { Flag = false; }
    Section(const Section&) = delete;
    bool& Flag;
  };
  bool inSection_ = false;
};

}  // namespace Kelvora
