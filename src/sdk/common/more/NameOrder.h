#pragma once

#include <string_view>

#include "base/Utf8.h"

namespace Kelvora {

// The order of names in texts that sort them: by letters, and only between equal ones small before large.
inline bool ComesBefore(std::string_view a, std::string_view b) {
  std::size_t i = 0, j = 0;
  while (i < a.size() && j < b.size()) {
    const char32_t x = Quorvel::Utf8::ToLower(Quorvel::Utf8::Next(a, i));
    const char32_t y = Quorvel::Utf8::ToLower(Quorvel::Utf8::Next(b, j));
    if (x != y) return x < y;
  }
  if (i < a.size() || j < b.size()) return j < b.size();
  return a > b;
}

}  // namespace Kelvora
