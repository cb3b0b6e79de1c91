#pragma once

#include <expected>
#include <optional>
#include <string>
#include <string_view>

#include "base/Records.h"
#include "core/types/ErrorCodes.h"

// Reading answers and settings. What is null or of another kind reads as absent.
namespace Quorvel::Extension {

// The text of a value without the members that hold their type's default: on one line, or indented.
template <class T>
std::string ToJson(const T& value, int indent = 0) {
  return ::Quorvel::ToJson(value, {.OmitDefaults = true}).Write(indent);
}

// Of objects and lists; other values stay.
void Clear(Json& json);

// A member as text: texts without quotes, objects and lists as indented JSON.
std::optional<std::string> GetStringValue(const Json& json, std::string_view key);

// A stored or served scalar: a boolean, number or text as it is. The error names another kind.
[[nodiscard]] std::expected<Json, std::string> GetValueObject(const Json& json);

// The member "identifier" of a refused request, when it is a number. The code may have no name.
std::optional<ErrorCodes> GetErrorCode(const Json& json);

// The member "data" of an answer; a default value without one. The error says where it doesn't fit: half of
// an answer must not look like an empty one.
template <class T>
[[nodiscard]] std::expected<T, std::string> GetData(const Json& json) {
  T value{};
  const Json* data = json.Find("data");
  if (!data) return value;
  Reading reading;
  const bool fits = FromJson(*data, value, reading);
  if (fits && reading.Problems.empty()) return value;
  return std::unexpected(reading.Problems.empty() ? std::string("data: of another kind")
                                                  : "data: " + reading.Problems[0]);
}

}  // namespace Quorvel::Extension
