/*
 * Sorts characters by fixed tables and code ranges, and decides from the two neighbours of a gap
 * whether a line may end there. MayBreakBetween asks its questions in order, and the first that
 * applies answers; the other functions judge a single character.
 */
#include "engine/text/LineBreaks.h"

#include <string_view>

#include "engine/text/Directions.h"

namespace Quorvel {
namespace {

constexpr std::u32string_view NeverFirst =
    U"、。，．・：；？！ー々ゝゞヽヾ％〜～…‥"
    U"ぁぃぅぇぉっゃゅょゎゕゖァィゥェォッャュョヮヵヶ"
    U")]}>,.:;!?%'\"）］｝〕〉》」』】〙〗”’»";
constexpr std::u32string_view NeverLast = U"([{<（［｛〔〈《「『【〘〖“‘«$£¥€＄￥";

// Han, kana, their punctuation and the wide forms of Latin letters.
bool IsEastAsian(char32_t c) {
  // Hangul lies outside these ranges, so Korean words aren't broken between letters.
  return (c >= 0x2e80 && c <= 0x312f) || (c >= 0x3190 && c <= 0x4dbf) || (c >= 0x4e00 && c <= 0x9fff) ||
         (c >= 0xf900 && c <= 0xfaff) || (c >= 0xff00 && c <= 0xffef) || (c >= 0x20000 && c <= 0x3ffff);
}
bool HoldsTogether(char32_t c) {
  return c == 0xa0 || c == 0x202f || c == 0x2007 || c == 0x2060 || c == 0xfeff;
}
bool IsDigit(char32_t c) { return c >= '0' && c <= '9'; }

}  // namespace

bool IsBlank(char32_t c) {
  return c == ' ' || c == 0xa0 || (c >= 0x2000 && c <= 0x200b) || c == 0x202f || c == 0x205f || c == 0x2060 ||
         c == 0x3000 || c == 0xfeff;
}

bool StaysWithNeighbour(char32_t c) {
  return (IsBlank(c) && c != 0x3000) || (c >= 0x300 && c <= 0x36f) || (c >= 0x200b && c <= 0x200f) ||
         (c >= 0x2028 && c <= 0x202e) || (c >= 0x20d0 && c <= 0x20ff) || (c >= 0xfe00 && c <= 0xfe0f) ||
         c == 0xad || IsDirectionMark(c);
}

bool MayBreakBetween(char32_t before, char32_t after) {
  // Must come before the blank tests: U+00A0 is a blank too, and a break after it would be
  // allowed.
  if (HoldsTogether(before) || HoldsTogether(after)) return false;
  if (IsBlank(after)) return false;  // blanks hang over the end of the line
  if (IsBlank(before)) return true;
  if (NeverFirst.contains(after)) return false;
  // "well-known" may break after the hyphen, "5-10" may not.
  if (before == '-' || before == 0x2013 || before == 0x2014) return !IsDigit(after);
  return (IsEastAsian(before) || IsEastAsian(after)) && !NeverLast.contains(before);
}

}  // namespace Quorvel
