#pragma once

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

// The member "identifier" of a refused request, when it is a number. The code may have no name.
std::optional<ErrorCodes> GetErrorCode(const Json& json);

// The member "data" of an answer; a default value without one.
template <class T>
T GetData(const Json& json) {
  const Json* data = json.Find("data");
  return data ? FromJson<T>(*data) : T{};
}

}  // namespace Quorvel::Extension
