#pragma once

#include "base/Errors.h"

namespace Quorvel {

// Names one readable and writable value anywhere: a position, an alpha, a counter. Tweens work through it.
// Copies share the target. An empty reference reads zero and ignores writes. It does not keep its target
// alive; the makers for engine objects let a reference to a destroyed one do nothing.
template <class T>
class Ref {
 public:
  using Getter = std::function<T()>;
  using Setter = std::function<void(const T&)>;

  Ref() = default;
  Ref(Getter getter, Setter setter) {
    if (!getter) throw ArgumentNullError("getter");
    if (!setter) throw ArgumentNullError("setter");
    getter_ = std::move(getter);
    setter_ = std::move(setter);
  }
  // A reference to a cell of its own, shared by all copies.
  static Ref Create(T value) {
    auto cell = std::make_shared<T>(std::move(value));
    return Ref([cell] { return *cell; }, [cell](const T& changed) { *cell = changed; });
  }

  T Value() const { return getter_ ? getter_() : Zero(); }
  void SetValue(const T& value) const {
    if (setter_) setter_(value);
  }
  explicit operator bool() const { return static_cast<bool>(getter_); }

 private:
  static T Zero() {
    if constexpr (requires { T{0, 0, 0, 0}; }) {
      return T{0, 0, 0, 0};  // a new colour would be white, a new turn undefined
    } else {
      return T{};
    }
  }
  Getter getter_;
  Setter setter_;
};

// An object that moves itself between two values.
template <class T>
struct IInterpolatable {
  virtual ~IInterpolatable() = default;
  virtual T GetValue() = 0;
  virtual T Interpolate(T startValue, T endValue, double t) = 0;
};
// A rule for values that cannot simply be mixed.
template <class T>
struct IInterpolator {
  virtual ~IInterpolator() = default;
  virtual T Interpolate(T startValue, T endValue, double t) = 0;
};

}  // namespace Quorvel
