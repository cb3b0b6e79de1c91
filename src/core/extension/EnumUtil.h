#pragma once

#include <vector>

#include "base/Types.h"

namespace Quorvel::Extension {

namespace Detail {
std::vector<std::int64_t> EnumValues(const std::type_info& type);
std::int64_t ParseEnum(const std::type_info& type, std::string_view text);
}  // namespace Detail

// All members of an enumeration of the type table, by value; negative values come last.
template <class E>
  requires std::is_enum_v<E>
std::vector<E> GetValues() {
  std::vector<E> values;
  for (const std::int64_t value : Detail::EnumValues(typeid(E))) values.push_back(static_cast<E>(value));
  return values;
}

// A member's exact name, several joined by commas, or a number. Throws std::invalid_argument for other texts.
template <class E>
  requires std::is_enum_v<E>
E ParseEnum(std::string_view text) {
  return static_cast<E>(Detail::ParseEnum(typeid(E), text));
}

}  // namespace Quorvel::Extension
