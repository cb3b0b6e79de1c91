#pragma once

// What COMPONENT is made of. Include Component.h instead.

#include "base/Records.h"

namespace Quorvel {

// The life-cycle calls that a class overrides, so that the engine calls only those.
enum Hook : std::uint32_t {
  HookFrame = 1,
  HookPhysicsStep = 2,
  HookStart = 4,
  HookFocus = 8,
  HookPause = 16,
  HookQuit = 32
};

struct HookTest {
  template <class T>
  static std::uint32_t Find() {
    struct Open : T {  // reaches the protected members
      static std::uint32_t Find() {
        std::uint32_t hooks = 0;
        if (!std::is_same_v<decltype(&Open::OnFrame), void (Component::*)()>) hooks |= HookFrame;
        if (!std::is_same_v<decltype(&Open::OnPhysicsStep), void (Component::*)()>) hooks |= HookPhysicsStep;
        if (!std::is_same_v<decltype(&Open::OnStart), void (Component::*)()>) hooks |= HookStart;
        if (!std::is_same_v<decltype(&Open::OnFocus), void (Component::*)(bool)>) hooks |= HookFocus;
        if (!std::is_same_v<decltype(&Open::OnPause), void (Component::*)(bool)>) hooks |= HookPause;
        if (!std::is_same_v<decltype(&Open::OnQuit), void (Component::*)()>) hooks |= HookQuit;
        return hooks;
      }
    };
    return Open::Find();
  }
};

struct FieldList {
  std::vector<FieldInfo> Fields;
  void AddTo(ClassInfo& info) { info.Fields = std::move(Fields); }
};
struct MethodList {
  std::vector<MethodInfo> Methods;
  void AddTo(ClassInfo& info) { info.Methods = std::move(Methods); }
};

template <auto Method>
struct MethodCall;
template <class T, class R, R (T::*Method)()>
struct MethodCall<Method> {
  static const ValueType* Argument() { return nullptr; }
  static void Call(void* object, const Json&) {
    T& self = *static_cast<T*>(object);
    if constexpr (std::is_same_v<R, Routine>) {
      self.StartRoutine((self.*Method)());
    } else {
      (self.*Method)();
    }
  }
};
template <class T, class R, class A, R (T::*Method)(A)>
struct MethodCall<Method> {
  static const ValueType* Argument() { return &ValueTypeOf<std::remove_cvref_t<A>>(); }
  static void Call(void* object, const Json& argument) {
    T& self = *static_cast<T*>(object);
    std::remove_cvref_t<A> value{};
    Reading reading;
    if (!argument.IsNull() && !FromJson(argument, value, reading)) {
      throw std::invalid_argument(reading.Problems.empty() ? "unfit argument" : reading.Problems.front());
    }
    if constexpr (std::is_same_v<R, Routine>) {
      self.StartRoutine((self.*Method)(std::move(value)));
    } else {
      (self.*Method)(std::move(value));
    }
  }
};

template <auto Method>
MethodInfo MakeMethod(std::string_view name) {
  return {name, MethodCall<Method>::Argument(), &MethodCall<Method>::Call};
}

template <class Self, class Base, class... Lists>
ClassInfo DescribeComponent(std::string_view name, Lists... lists) {
  ClassInfo info = DescribeClass<Self, Base>(name);
  info.Hooks = HookTest::Find<Self>();
  (lists.AddTo(info), ...);
  return info;
}

}  // namespace Quorvel

#define FIELDS(...)                   \
  ::Quorvel::FieldList {              \
    {                                 \
      FOR_EACH(QV_FIELD, __VA_ARGS__) \
    }                                 \
  }
#define QV_METHOD(method) ::Quorvel::MakeMethod<&Self::method>(#method),
#define METHODS(...)                   \
  ::Quorvel::MethodList {              \
    {                                  \
      FOR_EACH(QV_METHOD, __VA_ARGS__) \
    }                                  \
  }

// COMPONENT(Type, Base, FIELDS(...), METHODS(...)), either list may be left out. In the namespace of the
// type.
#define COMPONENT(Type, BaseType, ...)                                                   \
  const ::Quorvel::ClassInfo& Type::StaticClass() {                                      \
    using namespace ::Quorvel;                                                           \
    using Self [[maybe_unused]] = Type;                                                  \
    static const ::Quorvel::ClassInfo& info = ::Quorvel::Types::Enter(                   \
        ::Quorvel::DescribeComponent<Type, BaseType>(#Type __VA_OPT__(, ) __VA_ARGS__)); \
    return info;                                                                         \
  }                                                                                      \
  [[maybe_unused]] static const ::Quorvel::ClassInfo& QV_JOIN(entry, __COUNTER__) = Type::StaticClass();
