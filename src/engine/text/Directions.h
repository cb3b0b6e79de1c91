#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

namespace Quorvel {

// Hebrew, Arabic and their kin, which are read from right to left. Cheap for a text without them.
bool HasTurnedLetters(std::string_view text);
// Marks that only say in which direction the text around them runs: they are never drawn and take no room.
bool IsDirectionMark(char32_t character);
// Vowels and accents that stand above or below a letter.
bool IsMark(char32_t character);

// A part of a text that is read in one direction and belongs to one script.
struct Stretch {
  std::size_t End = 0;         // a byte of the text; the next one begins there
  std::uint8_t Level = 0;      // odd: from right to left; a higher one lies inside a lower one
  std::uint8_t LineLevel = 0;  // of the whole line up to its "\n", as its first letter has it
};
// Of all of a text. Only marks that keep a name to itself (U+2066 to U+2069) and single ones (U+200E, U+200F,
// U+061C) count, so nobody can turn what others wrote.
std::vector<Stretch> FindStretches(std::string_view text);

}  // namespace Quorvel
