#pragma once

#include <string>
#include <vector>

#include "base/Records.h"

// Fields of records whose JSON looks different from the type's own:
//
//   struct Ban { UnixSeconds Until; TextOrList Reasons; EnumOr<Kind::Other> Why; };
namespace Kelvora {

struct UnixSeconds {  // whole seconds in JSON
  std::int64_t Milliseconds = 0;
  bool Read(const Quorvel::Json& json, Quorvel::Reading& reading);
  Quorvel::Json Write(const Quorvel::JsonRules&) const { return Milliseconds / 1000; }
};

struct TextOrList {  // a single text stands for a list of one
  std::vector<std::string> Texts;
  bool Read(const Quorvel::Json& json, Quorvel::Reading& reading);
  Quorvel::Json Write(const Quorvel::JsonRules& rules) const { return Quorvel::ToJson(Texts, rules); }
};

struct IpAddress {  // of version 4 or 6
  std::string Text;
  bool Read(const Quorvel::Json& json, Quorvel::Reading& reading);
  Quorvel::Json Write(const Quorvel::JsonRules&) const { return Text; }
};

// By its name; whatever has none reads as the default.
template <auto Default>
struct EnumOr {
  decltype(Default) Value = Default;
  bool Read(const Quorvel::Json& json, Quorvel::Reading&) {
    Value = Quorvel::FromJson<std::optional<decltype(Default)>>(json).value_or(Default);
    return true;
  }
  Quorvel::Json Write(const Quorvel::JsonRules&) const { return Quorvel::NameOf(Value); }
};

template <class T>
struct JsonFieldTraits {
  static Quorvel::ValueType Describe() {
    static constexpr Quorvel::CustomAccess access{
        [](void* field, const Quorvel::Json& json, Quorvel::Reading& reading) {
          return static_cast<T*>(field)->Read(json, reading);
        },
        [](const void* field, const Quorvel::JsonRules& rules) {
          return static_cast<const T*>(field)->Write(rules);
        }};
    Quorvel::ValueType type{.Kind = Quorvel::ValueKind::Custom, .Size = sizeof(T), .Cpp = &typeid(T)};
    type.Custom = &access;
    return type;
  }
};

}  // namespace Kelvora

template <>
struct Quorvel::ValueTraits<Kelvora::UnixSeconds> : Kelvora::JsonFieldTraits<Kelvora::UnixSeconds> {};
template <>
struct Quorvel::ValueTraits<Kelvora::TextOrList> : Kelvora::JsonFieldTraits<Kelvora::TextOrList> {};
template <>
struct Quorvel::ValueTraits<Kelvora::IpAddress> : Kelvora::JsonFieldTraits<Kelvora::IpAddress> {};
template <auto Default>
struct Quorvel::ValueTraits<Kelvora::EnumOr<Default>> : Kelvora::JsonFieldTraits<Kelvora::EnumOr<Default>> {};
