#pragma once

#include <fmt/format.h>

#include <source_location>
#include <string>
#include <string_view>
#include <typeinfo>
#include <utility>

// Checks that never stop the program. One that fails writes a line to the log, naming the line of the call,
// and the next statement runs: it must survive the bad value. One that holds costs a comparison; texts are
// built only on failure.
//
//   Assert::IsTrue(amount > 0, "amount > 0");
//   Assert::AreEqual(expected, actual, [&] { return fmt::format("card {}", id); });
namespace Quorvel::Assertions {

// The caller's own text, or what builds it. Refers to its source, so it only lives during the call.
class Note {
 public:
  Note() = default;
  Note(const char* text) : source_(text), read_(text ? &ReadChars : nullptr) {}
  Note(const std::string& text) : source_(&text), read_(&ReadText<std::string>) {}
  Note(const std::string_view& text) : source_(&text), read_(&ReadText<std::string_view>) {}
  template <class F>
    requires std::is_invocable_r_v<std::string, const F&>
  Note(const F& build)
      : source_(&build),
        read_([](const void* source) -> std::string { return (*static_cast<const F*>(source))(); }) {}

  bool IsGiven() const { return read_ != nullptr; }
  std::string ToText() const { return read_(source_); }

 private:
  static std::string ReadChars(const void* source) { return static_cast<const char*>(source); }
  template <class T>
  static std::string ReadText(const void* source) {
    return std::string(*static_cast<const T*>(source));
  }

  const void* source_ = nullptr;
  std::string (*read_)(const void*) = nullptr;
};

// The pieces of the failure text.
std::string GetMessage(std::string_view failure);
std::string GetMessage(std::string_view failure, std::string_view expected);
std::string BooleanFailureMessage(bool expected);
std::string GetEqualityMessage(std::string_view actual, std::string_view expected, bool expectEqual);
std::string NullFailureMessage(bool expectNull);
void Fail(std::string_view failure, const Note& note, int line);

std::string TextOfEnum(const std::type_info& type, std::int64_t value);

// A value as a person would write it: enumerations by name.
template <class T>
std::string TextOf(const T& value) {
  if constexpr (std::is_same_v<T, bool>) {
    return value ? "True" : "False";
  } else if constexpr (std::is_enum_v<T>) {
    return TextOfEnum(typeid(T), static_cast<std::int64_t>(value));
  } else if constexpr (std::is_convertible_v<const T&, std::string_view>) {
    return std::string(std::string_view(value));
  } else if constexpr (requires { value.ToString(); }) {
    return std::string(value.ToString());
  } else if constexpr (std::is_null_pointer_v<T>) {
    return "none";
  } else if constexpr (std::is_pointer_v<T>) {
    return value ? fmt::format("{}", static_cast<const void*>(value)) : "none";
  } else if constexpr (requires { *value, value.has_value(); }) {
    return value.has_value() ? TextOf(*value) : "none";
  } else if constexpr (fmt::is_formattable<T>::value) {
    return fmt::format("{}", value);
  } else {
    return typeid(T).name();
  }
}

template <class T>
concept WholeNumber = std::is_integral_v<T> && !std::is_same_v<T, bool> && sizeof(T) > 1;

template <class A, class B>
bool AreSame(const A& actual, const B& expected) {
  if constexpr (WholeNumber<A> && WholeNumber<B>) {
    return std::cmp_equal(actual, expected);  // 3 and 3u are the same, -1 and 4294967295u are not
  } else {
    return actual == expected;
  }
}

namespace Assert {

using Where = std::source_location;

inline void IsTrue(bool condition, const Note& note = {}, Where where = Where::current()) {
  if (!condition) [[unlikely]]
    Fail(BooleanFailureMessage(true), note, static_cast<int>(where.line()));
}

inline void IsFalse(bool condition, const Note& note = {}, Where where = Where::current()) {
  if (condition) [[unlikely]]
    Fail(BooleanFailureMessage(false), note, static_cast<int>(where.line()));
}

template <class E, class A>
void AreEqual(const E& expected, const A& actual, const Note& note = {}, Where where = Where::current()) {
  if (!AreSame(actual, expected)) [[unlikely]]
    Fail(GetEqualityMessage(TextOf(actual), TextOf(expected), true), note, static_cast<int>(where.line()));
}

// The comparer is asked as comparer(actual, expected).
template <class E, class A, std::predicate<const A&, const E&> C>
void AreEqual(const E& expected, const A& actual, const Note& note, const C& comparer,
              Where where = Where::current()) {
  if (!comparer(actual, expected)) [[unlikely]]
    Fail(GetEqualityMessage(TextOf(actual), TextOf(expected), true), note, static_cast<int>(where.line()));
}

template <class E, class A>
void AreNotEqual(const E& expected, const A& actual, const Note& note = {}, Where where = Where::current()) {
  if (AreSame(actual, expected)) [[unlikely]]
    Fail(GetEqualityMessage(TextOf(actual), TextOf(expected), false), note, static_cast<int>(where.line()));
}

template <class E, class A, std::predicate<const A&, const E&> C>
void AreNotEqual(const E& expected, const A& actual, const Note& note, const C& comparer,
                 Where where = Where::current()) {
  if (comparer(actual, expected)) [[unlikely]]
    Fail(GetEqualityMessage(TextOf(actual), TextOf(expected), false), note, static_cast<int>(where.line()));
}

// For whatever can be absent: pointers, optionals, functions, and handles, which are absent once their object
// was destroyed.
template <class T>
  requires std::is_constructible_v<bool, const T&>
void IsNull(const T& value, const Note& note = {}, Where where = Where::current()) {
  if (static_cast<bool>(value)) [[unlikely]]
    Fail(NullFailureMessage(true), note, static_cast<int>(where.line()));
}

template <class T>
  requires std::is_constructible_v<bool, const T&>
void IsNotNull(const T& value, const Note& note = {}, Where where = Where::current()) {
  if (!static_cast<bool>(value)) [[unlikely]]
    Fail(NullFailureMessage(false), note, static_cast<int>(where.line()));
}

}  // namespace Assert
}  // namespace Quorvel::Assertions

namespace Quorvel {
namespace Assert = Assertions::Assert;
}
