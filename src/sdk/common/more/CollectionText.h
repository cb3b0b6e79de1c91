#pragma once

#include <ranges>

#include "base/Types.h"

namespace Kelvora {

// Collections for people, in their order: "{a:1,b:2}" for dictionaries, "{a,b}" for all others. Enumerations
// go by their names; nothing is quoted.
template <std::ranges::range C>
std::string CollectionText(const C& collection) {
  const auto textOf = []<class T>(const T& item) {
    if constexpr (std::is_enum_v<T>) {
      return std::string(Quorvel::NameOf(item));
    } else {
      return fmt::format("{}", item);
    }
  };
  std::string text;
  for (const auto& item : collection) {
    text += text.empty() ? "{" : ",";
    if constexpr (requires { item.first; }) {
      const auto& [key, value] = item;
      text += textOf(key) + ":" + textOf(value);
    } else {
      text += textOf(item);
    }
  }
  return text.empty() ? "{}" : text + "}";
}

}  // namespace Kelvora
