#pragma once

#include <charconv>
#include <optional>
#include <string>
#include <string_view>

namespace Quorvel {

// Nothing to read: empty, or nothing but blanks and line breaks.
inline bool IsBlank(std::string_view text) {
  return text.find_first_not_of(" \t\r\n\v\f") == std::string_view::npos;
}

// Of A to Z alone, whatever the device's language: addresses of assets are found in any case.
inline std::string LowerCase(std::string_view text) {
  std::string lower(text);
  for (char& letter : lower) {
    if (letter >= 'A' && letter <= 'Z') letter = static_cast<char>(letter - 'A' + 'a');
  }
  return lower;
}

// The number that the whole text is, in range of its type; "12 " and "" are none.
template <class T>
std::optional<T> ToNumber(std::string_view text, int base = 10)
  requires std::is_integral_v<T>
{
  T number{};
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number, base);
  return error == std::errc() && end == text.data() + text.size() ? std::optional(number) : std::nullopt;
}
template <class T>
std::optional<T> ToNumber(std::string_view text)
  requires std::is_floating_point_v<T>
{
  T number{};
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  return error == std::errc() && end == text.data() + text.size() ? std::optional(number) : std::nullopt;
}

}  // namespace Quorvel
