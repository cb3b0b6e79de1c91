#pragma once

#include "base/Records.h"

namespace Kelvora {

template <class T>
Quorvel::ValueType CustomType(const Quorvel::CustomAccess& access) {  // which must be a static
  Quorvel::ValueType type{.Kind = Quorvel::ValueKind::Custom, .Size = sizeof(T), .Cpp = &typeid(T)};
  type.Custom = &access;
  return type;
}

// For a type that has a Write of its own for its JSON, and mostly a Read:
//
//   template <> struct Quorvel::ValueTraits<Colour> : JsonFieldTraits<Colour> {};
template <class T>
struct JsonFieldTraits {
  static Quorvel::ValueType Describe() {
    static constexpr Quorvel::CustomAccess access{
        [](void* field, const Quorvel::Json& json, Quorvel::Reading& reading) {
          if constexpr (requires { &T::Read; }) {
            return static_cast<T*>(field)->Read(json, reading);
          } else {
            reading.Refuse("this can only be written");
            return false;
          }
        },
        [](const void* field, const Quorvel::JsonRules& rules) {
          return static_cast<const T*>(field)->Write(rules);
        }};
    return CustomType<T>(access);
  }
};

}  // namespace Kelvora
