#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Quorvel {

// "a, b,,c" are three.
inline std::vector<std::string> TypedWords(std::string_view text) {
  std::vector<std::string> words;
  while (!text.empty()) {
    const std::size_t end = std::min(text.find_first_of(", \t\n"), text.size());
    if (end > 0) words.emplace_back(text.substr(0, end));
    text.remove_prefix(std::min(end + 1, text.size()));
  }
  return words;
}

}  // namespace Quorvel
