#pragma once

#include <memory>
#include <type_traits>

// Class tests without run-time type information. Cards, card definitions and result records carry a Kind, and
// every class of them covers a range of kinds, from First to Last, which includes its subclasses.
namespace Quorvel {

// Takes an object, or a pointer to one: none is of no class.
template <class T, class B>
bool Is(const B& object) {
  if constexpr (requires { object.Kind; }) {
    return object.Kind >= T::First && object.Kind <= T::Last;
  } else {
    return object && Is<T>(*object);
  }
}

// None when the object is none or of another class.
template <class T, class B>
auto Cast(B* object) {
  using Target = std::conditional_t<std::is_const_v<B>, const T, T>;
  return Is<T>(object) ? static_cast<Target*>(object) : nullptr;
}
template <class T, class B>
std::shared_ptr<T> Cast(const std::shared_ptr<B>& object) {
  return Is<T>(object) ? std::static_pointer_cast<T>(object) : nullptr;
}

}  // namespace Quorvel
