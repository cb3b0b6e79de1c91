#pragma once

#include "base/Decimal.h"
#include "base/Types.h"

namespace Quorvel::Extension {

// Whole and broken numbers, amounts of money and enumerations; not characters and booleans.
template <class T>
constexpr bool IsNumericType() {
  constexpr bool isOneOfTheOthers = std::same_as<T, bool> || std::same_as<T, char> ||
                                    std::same_as<T, wchar_t> || std::same_as<T, char8_t> ||
                                    std::same_as<T, char16_t> || std::same_as<T, char32_t>;
  return (std::is_arithmetic_v<T> && !isOneOfTheOthers) || std::is_enum_v<T> || std::same_as<T, Decimal>;
}
template <class T>
constexpr bool IsNumericType(const T&) {
  return IsNumericType<T>();
}
template <class T>
constexpr bool IsNumericType(const std::optional<T>& value) {  // what is absent is none
  return value && IsNumericType(*value);
}

// The classes of the type table that derive from it directly. Types::ClassesBelow has those of any depth.
inline std::vector<const ClassInfo*> GetTypesBasedOn(const std::type_info& baseType) {
  std::vector<const ClassInfo*> classes = Types::ClassesBelow(baseType);
  std::erase_if(classes, [&](const ClassInfo* info) { return !info->Base || *info->Base != baseType; });
  return classes;
}

}  // namespace Quorvel::Extension
