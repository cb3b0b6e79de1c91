#pragma once

#include <fmt/format.h>

#include <any>
#include <chrono>
#include <functional>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "base/Decimal.h"
#include "base/OrderedMap.h"

// Trees in the shape of JSON whose keys are only known while the program runs.
namespace Kelvora::Data {

class Value;
using Dictionary = Quorvel::OrderedMap<std::string, Value>;
using List = std::vector<Value>;
using DictionaryRef = std::shared_ptr<Dictionary>;
using ListRef = std::shared_ptr<List>;
using Callback = std::shared_ptr<const std::function<void()>>;
using Date = std::chrono::system_clock::time_point;
using Foreign = std::shared_ptr<const std::any>;  // what no other kind can hold

template <class T>
concept Integer =
    std::integral<T> && !std::same_as<T, bool> && !std::same_as<T, char> && !std::same_as<T, char32_t>;

// One value of a tree. Copies share their dictionary or list: who changes one changes all, until Clone. Equal
// are scalars of the same type and content, and references to the same container.
class Value {
 public:
  using Variant =
      std::variant<std::monostate, bool, char32_t, std::int8_t, std::uint8_t, std::int16_t, std::uint16_t,
                   std::int32_t, std::uint32_t, std::int64_t, std::uint64_t, float, double, Quorvel::Decimal,
                   std::string, Date, DictionaryRef, ListRef, Callback, Foreign>;

  Value() = default;
  Value(std::nullptr_t) {}
  Value(bool value) : held_(value) {}
  Value(char value) : held_(static_cast<char32_t>(static_cast<unsigned char>(value))) {}
  Value(char32_t value) : held_(value) {}
  template <Integer T>
  Value(T value) : held_(static_cast<Sized<T>>(value)) {}
  Value(float value) : held_(value) {}
  Value(double value) : held_(value) {}
  Value(Quorvel::Decimal value) : held_(value) {}
  Value(const char* text) : held_(std::string(text)) {}
  Value(std::string_view text) : held_(std::string(text)) {}
  Value(std::string text) : held_(std::move(text)) {}
  Value(Date date) : held_(date) {}
  Value(DictionaryRef dictionary) { Hold(std::move(dictionary)); }
  Value(ListRef list) { Hold(std::move(list)); }
  Value(Callback callback) { Hold(std::move(callback)); }
  Value(Foreign object) { Hold(std::move(object)); }
  // Other containers are copied: maps into a dictionary, all else into a list.
  template <class Range>
  static Value Of(const Range& range);

  template <class T>
  const T* As() const {
    return std::get_if<T>(&held_);
  }
  bool IsNone() const { return held_.index() == 0; }
  DictionaryRef AsDictionary() const { return As<DictionaryRef>() ? *As<DictionaryRef>() : nullptr; }
  ListRef AsList() const { return As<ListRef>() ? *As<ListRef>() : nullptr; }
  const Variant& Held() const { return held_; }
  friend bool operator==(const Value&, const Value&) = default;

 private:
  template <class T>  // `long` and `long long` are the same here
  using Sized = std::conditional_t<sizeof(T) == 8,
                                   std::conditional_t<std::is_signed_v<T>, std::int64_t, std::uint64_t>, T>;
  template <class T>
  void Hold(T reference) {
    if (reference) held_ = std::move(reference);
  }

  Variant held_;  // never an empty reference
};

template <class Range>
Value Value::Of(const Range& range) {
  if constexpr (requires { typename Range::mapped_type; }) {
    const auto dictionary = std::make_shared<Dictionary>();
    for (const auto& [key, value] : range) (*dictionary)[fmt::format("{}", key)] = Value(value);
    return dictionary;
  } else {
    const auto list = std::make_shared<List>();
    for (const auto& item : range) list->push_back(Value(item));
    return list;
  }
}

enum class Kind { NullKind, NumberKind, BooleanKind, StringKind, DictionaryKind, ListKind, InvalidKind };
Kind KindOf(const Value& value);
std::string_view NameOf(Kind kind);
inline bool IsPrimitive(Kind kind) { return kind != Kind::DictionaryKind && kind != Kind::ListKind; }

inline bool IsNumber(const Value& value) { return KindOf(value) == Kind::NumberKind; }
inline bool IsString(const Value& value) { return value.As<std::string>(); }
bool IsSimpleType(const Value& value);   // numbers, booleans, characters and strings
bool isValidNumber(const Value& value);  // false for a double that is no finite number

// What a value of this type is called in messages: "Int64", "String", "null" for none.
std::string TypeNameOf(const Value::Variant& held);
// The usual text of a number, text, boolean or character; "" for all else.
std::string TextOf(const Value& value);
// The value as the type that `like` has, as far as numbers, texts, booleans and characters can become one
// another. Fractions are rounded to the nearest whole number; what doesn't fit into the type is refused.
std::optional<Value> Convert(const Value& value, const Value::Variant& like);

// The general error of the service libraries.
class APIError : public std::runtime_error {
 public:
  APIError() : APIError("General Error") {}
  explicit APIError(std::string_view message) : APIError(0, message) {}
  explicit APIError(int code) : APIError(code, "Error with code.") {}
  APIError(int code, std::string_view message) : runtime_error(std::string(message)), Code(code) {}
  // "{0}" stands for the first argument. The last argument that is an exception is the cause.
  template <std::convertible_to<std::string_view> Format, class First, class... More>
  explicit APIError(const Format& format, const First& first, const More&... more)
      : runtime_error(
            fmt::format(fmt::runtime(std::string_view(format)), Printable(first), Printable(more)...)),
        InnerException(FindException(first, more...)) {}

  template <class... A>
  static std::exception_ptr FindException(const A&... arguments) {
    std::exception_ptr found;
    (Keep(found, arguments), ...);
    return found;
  }

  int Code = 0;
  std::exception_ptr InnerException;

 private:
  template <class A>
  static void Keep(std::exception_ptr& found, const A& argument) {
    if constexpr (std::derived_from<A, std::exception>) found = std::make_exception_ptr(argument);
  }
  template <class A>
  static decltype(auto) Printable(const A& argument) {
    if constexpr (std::derived_from<A, std::exception>) {
      return argument.what();
    } else {
      return (argument);
    }
  }
};

// A failure in a tree, with the path from the outermost key to the place: "items[2].price".
class DataError : public APIError {
 public:
  explicit DataError(std::string_view message) : DataError(nullptr, message, std::nullopt) {}
  DataError(std::string_view message, std::string_view path)
      : DataError(nullptr, message, std::string(path)) {}
  // Takes over message and path of a DataError from deeper in the tree.
  DataError(const std::exception_ptr& inner, std::string_view path);
  DataError(const std::exception_ptr& inner, std::string_view message, std::optional<std::string> path);

  static std::string ConcatenatePath(std::string_view first, std::string_view second);

  std::string OriginalMessage;
  std::optional<std::string> Path;
};

}  // namespace Kelvora::Data
