#pragma once

#include "base/Errors.h"
#include "sdk/common/more/DataValue.h"

// Trees as JSON text. Reading gives whole numbers of 64 bits, doubles, texts, booleans, none, dictionaries
// and lists.
namespace Kelvora::Data::JSON {

// The first value of the text; what follows it isn't read. Throws ArgumentError.
Value Parse(std::string_view json);
[[noreturn]] void Refuse(std::string_view reason, std::string_view json);

// None becomes an empty text or reference; every other value must be a T already.
template <class T>
T Parse(std::string_view json) {
  const Value value = Parse(json);
  if (const T* typed = value.As<T>()) return *typed;
  if (std::is_arithmetic_v<T> || !value.IsNone()) {
    Refuse(fmt::format("{} is no {}", TypeNameOf(value.Held()),
                       TypeNameOf(Value::Variant(std::in_place_type<T>))),
           json);
  }
  return T();
}

// Accepts keys without quotes, and single quotes: {a: 1, 'b': 'x'}. The rewriting knows no texts: a word
// before a colon, an apostrophe or a double colon inside of a text changes as well.
std::string ToStrict(std::string_view json);
inline Value LaxParse(std::string_view json) { return Parse(ToStrict(json)); }
template <class T>
T LaxParse(std::string_view json) {
  return Parse<T>(ToStrict(json));
}

// What JSON can't say is logged and written as "???" with the name of its type.
std::string Stringify(const Value& value, bool indent = false);
// Keys are sorted at every depth.
std::string StringifyWithOrder(const Value& value, bool indent = false);

}  // namespace Kelvora::Data::JSON
