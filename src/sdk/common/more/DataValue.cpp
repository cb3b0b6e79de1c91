/*
 * Tells the kinds of values apart, names them, turns them into text and converts scalars from one
 * type to another. Conversions to numbers take two steps: NumberOf reads the value into an exact
 * whole number or a double, then Fit puts that into the wanted type or refuses it. Booleans and
 * characters have rules of their own on top of NumberOf. What can't be converted comes back as an
 * empty optional, not as an exception. The rest builds DataError, which gathers its path while an
 * error passes up through a tree.
 */
#include "sdk/common/more/DataValue.h"

#include <array>
#include <charconv>
#include <cmath>
#include <limits>

#include "base/Utf8.h"
#include "sdk/common/Executor.h"

namespace Kelvora::Data {
namespace {

using Quorvel::Decimal;
namespace Utf8 = Quorvel::Utf8;

// Holds every whole number exactly.
using Whole = __int128;
using Number = std::variant<Whole, double>;

template <class T>
std::optional<Value> Fit(const Number& number) {
  const Whole* whole = std::get_if<Whole>(&number);
  const double real = whole ? static_cast<double>(*whole) : std::get<double>(number);
  if constexpr (std::same_as<T, Decimal>) {
    // The bound keeps the millionths within 64 bits: 9e12 times a million is 9e18, just below the
    // limit of about 9.22e18. Written as a negation, the test refuses NaN as well.
    if (!(std::abs(real) < 9e12)) return {};
    return whole ? Decimal::FromMillionths(static_cast<std::int64_t>(*whole * 1'000'000))
                 : Decimal::FromDouble(real);
  } else if constexpr (std::floating_point<T>) {
    // Infinity and NaN pass into a float or double unchanged; a finite 1e39 is refused for a float
    // instead of becoming infinite.
    if (std::isfinite(real) && std::abs(real) > std::numeric_limits<T>::max()) return {};
    return static_cast<T>(real);
  } else {
    // Casting a double that is too large for Whole, or NaN, would be undefined. Nothing useful is
    // lost, as no 64-bit type reaches 2^65.
    if (!whole && !(std::abs(real) < 0x1p65)) return {};
    // Halves go to the even neighbour in the default rounding mode: 2.5 becomes 2 and 3.5 becomes
    // 4.
    const Whole rounded = whole ? *whole : static_cast<Whole>(std::nearbyint(real));
    if (rounded < std::numeric_limits<T>::min() || rounded > std::numeric_limits<T>::max()) return {};
    return static_cast<T>(rounded);
  }
}

std::string_view Trim(std::string_view text) {
  constexpr std::string_view blanks = " \t\r\n";
  const std::size_t first = text.find_first_not_of(blanks);
  if (first == std::string_view::npos) return {};
  return text.substr(first, text.find_last_not_of(blanks) - first + 1);
}

template <class T>
std::optional<T> ReadNumber(std::string_view text) {
  // from_chars takes no leading plus, so it is removed here, but not before a minus, else "+-5"
  // would be read as -5.
  if (text.size() > 1 && text[0] == '+' && text[1] != '-') text.remove_prefix(1);
  T number{};
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  // The number must fill the whole text: "12abc" is refused although 12 could be read.
  if (error != std::errc() || end != text.data() + text.size()) return {};
  return number;
}

// A text for a whole number must be one itself: "1.5" isn't rounded.
std::optional<Number> NumberOf(const std::string& text, bool mustBeWhole) {
  const std::string_view digits = Trim(text);
  if (const auto number = ReadNumber<std::int64_t>(digits)) return Whole{*number};
  // Takes what is too large for the signed type, from 9223372036854775808 to 18446744073709551615,
  // without the loss a double would bring.
  if (const auto number = ReadNumber<std::uint64_t>(digits)) return Whole{*number};
  // Also refuses "5.0" and "1e3", whose values are whole but whose writing isn't.
  if (mustBeWhole) return {};
  if (const auto number = ReadNumber<double>(digits)) return *number;
  return {};
}

template <class T>
constexpr bool isWhole = Integer<T> || std::same_as<T, char32_t> || std::same_as<T, bool>;

// mustBeWhole concerns texts only: a held double of 1.5 still comes back as 1.5, and Fit rounds it
// if need be. Characters count as their code, booleans as 0 or 1; nulls, dates, containers,
// callbacks and foreign objects give nothing.
std::optional<Number> NumberOf(const Value& value, bool mustBeWhole) {
  return std::visit(
      [&]<class T>(const T& held) -> std::optional<Number> {
        if constexpr (isWhole<T>) {
          return static_cast<Whole>(held);
        } else if constexpr (std::floating_point<T>) {
          return static_cast<double>(held);
        } else if constexpr (std::same_as<T, Decimal>) {
          // A decimal without a fraction stays a whole number, so it can become an integer or a
          // character without passing through a double.
          if (held.Millionths() % 1'000'000 == 0) return Whole{held.Whole()};
          return held.ToDouble();
        } else if constexpr (std::same_as<T, std::string>) {
          return NumberOf(held, mustBeWhole);
        } else {
          return {};
        }
      },
      value.Held());
}

std::optional<Value> ToBool(const Value& value) {
  if (const auto* text = value.As<std::string>()) {
    if (Utf8::AreSameInAnyCase(Trim(*text), "true")) return true;
    if (Utf8::AreSameInAnyCase(Trim(*text), "false")) return false;
    // Texts with numbers are no booleans: "1" is refused, while the number 1 becomes true.
    return {};
  }
  const auto number = NumberOf(value, false);
  // NumberOf would give a character its code, and nearly every character would become true.
  if (!number || value.As<char32_t>()) return {};
  return std::visit([](auto held) { return held != 0; }, *number);
}

std::optional<Value> ToCharacter(const Value& value) {
  if (const auto* text = value.As<std::string>()) {
    std::size_t end = 0;
    if (text->empty()) return {};
    const char32_t character = Utf8::Next(*text, end);
    // The text must hold exactly one character, which may take several bytes.
    if (end != text->size()) return {};
    return character;
  }
  const auto number = NumberOf(value, true);
  const Whole* code = number ? std::get_if<Whole>(&*number) : nullptr;
  // Only whole numbers up to 0x10FFFF, the end of Unicode, pass: 65 becomes "A", but a double of
  // 65.0 is refused because it isn't held as Whole. Booleans are kept out, as true would become
  // the character with code 1.
  if (!code || value.As<bool>() || *code < 0 || *code > 0x10FFFF) return {};
  return static_cast<char32_t>(*code);
}

// The exception itself, which lives as long as the pointer to it.
const std::exception* Look(const std::exception_ptr& pointer) {
  // Rethrowing is the standard way to reach the exception behind the pointer. A null pointer must
  // not be rethrown; it ends in nullptr, like anything not derived from std::exception.
  try {
    if (pointer) std::rethrow_exception(pointer);
  } catch (const std::exception& error) {
    return &error;
  } catch (...) {
  }
  return nullptr;
}

const DataError* AsDataError(const std::exception_ptr& pointer) {
  return dynamic_cast<const DataError*>(Look(pointer));
}

std::string MessageOf(const std::exception_ptr& inner) {
  // Takes the message without its " at path ..." ending, since the new error adds the longer path
  // itself.
  if (const DataError* error = AsDataError(inner)) return error->OriginalMessage;
  const std::exception* error = Look(inner);
  return error ? Kelvora::TypeNameOf(typeid(*error)) : "unknown error";
}

// With "items" around an error at "[2].price" the result is "items[2].price"; for other exceptions
// it is the given path alone.
std::string PathOf(const std::exception_ptr& inner, std::string_view path) {
  const DataError* error = AsDataError(inner);
  return DataError::ConcatenatePath(path, error && error->Path ? *error->Path : "");
}

}  // namespace

// Characters, dates, callbacks and foreign objects have no kind of their own and count as invalid.
Kind KindOf(const Value& value) {
  return std::visit(
      []<class T>(const T&) {
        if constexpr (std::same_as<T, std::monostate>) return Kind::NullKind;
        if constexpr (std::same_as<T, bool>) return Kind::BooleanKind;
        if constexpr (std::same_as<T, std::string>) return Kind::StringKind;
        if constexpr (std::same_as<T, DictionaryRef>) return Kind::DictionaryKind;
        if constexpr (std::same_as<T, ListRef>) return Kind::ListKind;
        if constexpr (Integer<T> || std::floating_point<T> || std::same_as<T, Decimal>) {
          return Kind::NumberKind;
        }
        return Kind::InvalidKind;
      },
      value.Held());
}

std::string_view NameOf(Kind kind) {
  // The order must be that of the enum Kind, whose value is the index.
  constexpr std::array<std::string_view, 7> names = {"Null",       "Number", "Boolean", "String",
                                                     "Dictionary", "List",   "Invalid"};
  return names[static_cast<std::size_t>(kind)];
}

bool IsSimpleType(const Value& value) {
  // As gives a pointer, so these tests ask for the type and not the content: false is a simple
  // value too.
  return IsNumber(value) || IsString(value) || value.As<bool>() || value.As<char32_t>();
}

bool isValidNumber(const Value& value) {
  const double* number = value.As<double>();
  return !number || std::isfinite(*number);
}

std::string TypeNameOf(const Value::Variant& held) {
  // Indexed by the position in Value::Variant, so a type added there needs its name at the same
  // place here.
  static constexpr std::array<std::string_view, std::variant_size_v<Value::Variant>> names = {
      "null",   "Boolean", "Char",       "SByte",  "Byte",     "Int16",  "UInt16",
      "Int32",  "UInt32",  "Int64",      "UInt64", "Single",   "Double", "Decimal",
      "String", "Date",    "Dictionary", "List",   "Callback", "Object"};
  const auto* object = std::get_if<Foreign>(&held);
  // A foreign object is named after the type inside it. A bare variant, unlike a Value, may hold
  // an empty reference, which is then called "Object".
  return object && *object ? Kelvora::TypeNameOf((*object)->type()) : std::string(names[held.index()]);
}

std::string TextOf(const Value& value) {
  return std::visit(
      []<class T>(const T& held) -> std::string {
        if constexpr (std::same_as<T, std::string>) {
          return held;
        } else if constexpr (std::same_as<T, bool>) {
          return held ? "True" : "False";
        } else if constexpr (std::same_as<T, Decimal>) {
          return held.ToString();
        } else if constexpr (std::same_as<T, char32_t>) {
          std::string text;
          Utf8::Append(text, held);
          return text;
        } else if constexpr (Integer<T> || std::floating_point<T>) {
          return fmt::format("{}", held);
        } else {
          return {};
        }
      },
      value.Held());
}

std::optional<Value> Convert(const Value& value, const Value::Variant& like) {
  // Only the type of the given example counts, never its content. Nulls, dates, containers,
  // callbacks and foreign objects can be reached by this line alone.
  if (value.Held().index() == like.index()) return value;
  return std::visit(
      [&]<class T>(const T&) -> std::optional<Value> {
        if constexpr (std::same_as<T, bool>) {
          return ToBool(value);
        } else if constexpr (std::same_as<T, char32_t>) {
          return ToCharacter(value);
        } else if constexpr (std::same_as<T, std::string>) {
          // Without this check, TextOf would turn nulls and containers into an empty text.
          if (!IsSimpleType(value)) return {};
          return TextOf(value);
        } else if constexpr (Integer<T> || std::floating_point<T> || std::same_as<T, Decimal>) {
          const auto number = NumberOf(value, Integer<T>);
          // A character becomes its code in an integer type only: "A" gives 65 as Int32, but
          // nothing as Double or Decimal.
          if (!number || (value.As<char32_t>() && !Integer<T>)) return {};
          return Fit<T>(*number);
        } else {
          return {};
        }
      },
      like);
}

DataError::DataError(const std::exception_ptr& inner, std::string_view path)
    : DataError(inner, MessageOf(inner), PathOf(inner, path)) {}

// The base class is built first and reads the path before the member Path takes it over by move.
DataError::DataError(const std::exception_ptr& inner, std::string_view message,
                     std::optional<std::string> path)
    : APIError(0, path ? fmt::format("{} at path {}", message, *path) : std::string(message)),
      OriginalMessage(message),
      Path(std::move(path)) {
  // A DataError isn't kept as the cause; the constructor above has already merged its message and
  // path into this one.
  if (!AsDataError(inner)) InnerException = inner;
}

std::string DataError::ConcatenatePath(std::string_view first, std::string_view second) {
  // The look at the first character below needs a text that isn't empty. "a" and "b" give "a.b",
  // "a" and "[2]" give "a[2]".
  if (second.empty()) return std::string(first);
  return fmt::format("{}{}{}", first, second.front() == '[' ? "" : ".", second);
}

}  // namespace Kelvora::Data
