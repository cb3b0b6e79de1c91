#pragma once

#include <string>
#include <vector>

#include "sdk/common/JsonForm.h"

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

// An interface that is read as this one implementation, and written as whatever it holds. That is a record.
template <class Interface, class Implementation>
struct ConcreteType {
  std::shared_ptr<Interface> Value;
  bool Read(const Quorvel::Json& json, Quorvel::Reading& reading) {
    std::shared_ptr<Implementation> read;
    if (!Quorvel::FromJson(json, read, reading)) return false;
    Value = std::move(read);
    return true;
  }
  Quorvel::Json Write(const Quorvel::JsonRules& rules) const { return Quorvel::ToJson(Value, rules); }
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
template <class I, class T>
struct Quorvel::ValueTraits<Kelvora::ConcreteType<I, T>>
    : Kelvora::JsonFieldTraits<Kelvora::ConcreteType<I, T>> {};

// A weak reference is written as its target, or as null once that is gone. What is read has no owner, so it
// is gone at once.
template <class T>
struct Quorvel::ValueTraits<std::weak_ptr<T>> {
  static ValueType Describe() {
    static constexpr CustomAccess access{
        [](void* field, const Json& json, Reading& reading) {
          using Plain = std::remove_cv_t<T>;
          std::conditional_t<std::is_polymorphic_v<T>, std::shared_ptr<Plain>, std::optional<Plain>> target;
          if (!FromJson(json, target, reading)) return false;
          static_cast<std::weak_ptr<T>*>(field)->reset();
          return true;
        },
        [](const void* field, const JsonRules& rules) {
          const auto target = static_cast<const std::weak_ptr<T>*>(field)->lock();
          if constexpr (std::is_polymorphic_v<T>) {
            return ToJson(std::const_pointer_cast<std::remove_cv_t<T>>(target), rules);
          } else {
            return target ? ToJson(*target, rules) : Json();
          }
        }};
    return Kelvora::CustomType<std::weak_ptr<T>>(access);
  }
};
