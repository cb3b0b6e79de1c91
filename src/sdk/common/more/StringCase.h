#pragma once

#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "base/Json.h"
#include "base/Types.h"

// Identifiers in the cases that different services use.
namespace Kelvora {

enum class StringCase { LowerSnakeCase, UpperSnakeCase, LowerCamelCase, UpperCamelCase, CamelSnakeCase };

// "value2Max": value, 2, Max. Once a word began with a capital, each further capital begins one, too:
// "myHTTPServer" has my, H, T, T, P and Server.
std::vector<std::string_view> WordBreaks(std::string_view text);
std::string ToCase(std::string_view text, StringCase stringCase);
// None for what could be in several cases, as a single word can, and for what holds anything but letters and
// "_".
std::optional<StringCase> StringCaseOf(std::string_view text);

// Members of an enumeration as JSON texts in some case. `isStrict` refuses texts in another one.
template <class E>
Quorvel::Json WriteEnum(E value, StringCase stringCase) {
  return ToCase(Quorvel::NameOf(value), stringCase);
}
std::int64_t ReadEnum(const Quorvel::EnumInfo& info, const Quorvel::Json& json, StringCase stringCase,
                      bool isStrict);
// None for null; throws std::invalid_argument for what is no member.
template <class E>
std::optional<E> ReadEnum(const Quorvel::Json& json, StringCase stringCase, bool isStrict = false) {
  if (json.IsNull()) return std::nullopt;
  return static_cast<E>(ReadEnum(*Quorvel::Types::FindEnum(typeid(E)), json, stringCase, isStrict));
}

}  // namespace Kelvora
