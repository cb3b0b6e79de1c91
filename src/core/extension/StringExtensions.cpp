#include "core/extension/StringExtensions.h"

#include <charconv>

#include "base/Log.h"
#include "base/Utf8.h"

namespace Quorvel::Extension {
namespace {

bool IsLower(char c) { return c >= 'a' && c <= 'z'; }
bool IsCapital(char c) { return c >= 'A' && c <= 'Z'; }

// The text with one character changed.
std::string WithCaseAt(std::string_view text, std::size_t position, char32_t (*change)(char32_t)) {
  // ToUpperAt casts its int, so a negative position becomes a huge one and is caught here too.
  if (position >= text.size()) throw std::out_of_range(fmt::format("position {} of \"{}\"", position, text));
  std::string result(text.substr(0, position));
  std::size_t end = position;
  const char32_t character = Utf8::Next(text, end);
  // Decoding gave the replacement character: the text goes back with its own bytes, rather than
  // with U+FFFD written over them.
  if (character == 0xFFFD) return std::string(text);
  Utf8::Append(result, change(character));
  return result += text.substr(end);
}

bool IsSeparator(char32_t c) { return c == '/' || c == '\\'; }

// Blanks, controls, joiners, marks of direction and selectors. What a pasted text brings, and what is left of
// emojis.
bool IsInvisible(char32_t c) {
  constexpr std::pair<char32_t, char32_t> ranges[] = {
      {0, ' '},         {0x7F, 0xA0},     {0xAD, 0xAD},     {0x34F, 0x34F},    {0x61C, 0x61C},
      {0x115F, 0x1160}, {0x17B4, 0x17B5}, {0x180B, 0x180F}, {0x2000, 0x200F},  {0x2028, 0x202F},
      {0x205F, 0x206F}, {0x2800, 0x2800}, {0x3000, 0x3000}, {0x3164, 0x3164},  {0xFE00, 0xFE0F},
      {0xFEFF, 0xFEFF}, {0xFFA0, 0xFFA0}, {0xFFF0, 0xFFFB}, {0xE0000, 0xE0FFF}};
  return std::ranges::any_of(ranges,
                             [c](const auto& range) { return c >= range.first && c <= range.second; });
}

// A width of millions, or one that an argument gives, could fill the memory.
bool IsTooWide(std::string_view format) {
  // "{0:999}" passes, "{0:1000}" is refused at the fourth digit in a row and "{0:{1}}" at the
  // inner brace. Digits outside a placeholder don't count.
  bool isInside = false;
  for (std::size_t i = 0, digits = 0; i < format.size(); ++i) {
    if (format.substr(i, 2) == "{{") {
      ++i;
      continue;
    }
    if (isInside && format[i] == '{') return true;
    if (format[i] == '{' || format[i] == '}') isInside = format[i] == '{';
    digits = isInside && std::isdigit(static_cast<unsigned char>(format[i])) ? digits + 1 : 0;
    if (digits > 3) return true;
  }
  return false;
}

}  // namespace

std::string Truncate(std::string_view text, int length) {
  return std::string(Utf8::First(text, static_cast<std::size_t>(std::max(length, 0))));
}

std::string ToCamelCase(std::string_view text) {
  return text.empty() ? std::string() : WithCaseAt(text, 0, Utf8::ToLower);
}

std::string ToTitleCase(std::string_view text) {
  std::string result;
  for (std::size_t at = 0; at < text.size();) {
    char32_t character = Utf8::Next(text, at);
    // The character behind an underscore takes its place in upper case; an underscore at the very
    // end stays. Of two in a row one is left: "a__b" becomes "a_b".
    if (character == '_' && at < text.size()) character = Utf8::ToUpper(Utf8::Next(text, at));
    Utf8::Append(result, character);
  }
  return result;
}

std::string ToProperCase(std::string_view text) {
  std::string result, word;
  bool hasLower = false;
  // One small letter anywhere in the word decides: "mcDONALD" becomes "Mcdonald", "XML" stays.
  // That letter may come late, so the word is gathered whole first.
  const auto finishWord = [&] {  // words in capitals stay as they are
    for (std::size_t at = 0; at < word.size();) {
      const bool first = at == 0;
      const char32_t character = Utf8::Next(word, at);
      Utf8::Append(result, first      ? Utf8::ToUpper(character)
                           : hasLower ? Utf8::ToLower(character)
                                      : character);
    }
    word.clear();
    hasLower = false;
  };
  for (std::size_t at = 0; at < text.size();) {
    const char32_t character = Utf8::Next(text, at);
    // A letter is what has two cases; digits and blanks end a word. The apostrophe doesn't, so
    // "don't" becomes "Don't" and not "Don'T".
    const bool isLetter = Utf8::ToLower(character) != Utf8::ToUpper(character);
    if (!isLetter && character != '\'') finishWord();
    if (isLetter && character == Utf8::ToLower(character)) hasLower = true;
    Utf8::Append(isLetter || character == '\'' ? word : result, character);
  }
  finishWord();
  return result;
}

std::string SplitCamelCase(std::string_view text) {
  std::string result;
  for (std::size_t i = 0; i < text.size(); ++i) {
    result += text[i];
    const char next = i + 1 < text.size() ? text[i + 1] : '\0';
    const char afterNext = i + 2 < text.size() ? text[i + 2] : '\0';
    // The second case parts a run of capitals from the word behind it: in "XMLFileName" at "L",
    // "F" and then "i" follow. Bytes of longer characters match neither test, so none is split.
    if (IsCapital(next) && (IsLower(text[i]) || (IsCapital(text[i]) && IsLower(afterNext)))) result += ' ';
  }
  return result;
}

std::string SplitPascalCase(std::string_view text) {
  return text.empty() ? std::string() : SplitCamelCase(ToUpperAt(text, 0));
}

std::string ToUpperAt(std::string_view text, int position) {
  return WithCaseAt(text, static_cast<std::size_t>(position), Utf8::ToUpper);
}

bool Contains(std::string_view source, std::string_view toCheck, bool ignoreCase) {
  if (!ignoreCase) return source.contains(toCheck);
  const auto lower = [](std::string_view text) {
    std::string result;
    for (std::size_t at = 0; at < text.size();) Utf8::Append(result, Utf8::ToLower(Utf8::Next(text, at)));
    return result;
  };
  return lower(source).contains(lower(toCheck));
}

int IndexOfNth(std::string_view text, char character, int n) {
  // In "a/b/c" the second '/' is at 3. With n of 0 or less the loop doesn't run and the result is
  // -1.
  for (std::size_t i = 0; i < text.size() && n > 0; ++i) {
    if (text[i] == character && --n == 0) return static_cast<int>(i);
  }
  return -1;
}

std::vector<int> AllIndicesOf(std::string_view text, std::string_view searched) {
  // The search moves on by the length of the searched text, so an empty one would be found at the
  // same place without end.
  if (searched.empty()) throw std::invalid_argument("the text to search for is empty");
  std::vector<int> indices;
  for (std::size_t at = text.find(searched); at != std::string_view::npos;
       at = text.find(searched, at + searched.size()))
    indices.push_back(static_cast<int>(at));
  return indices;
}

std::string ReplaceAll(std::string_view text, std::string_view oldValue, std::string_view newValue) {
  std::string result;
  // Where the text not yet taken over begins. New text isn't searched again: "aaa" with "aa" to
  // "b" becomes "ba".
  std::size_t copied = 0;
  for (const int index : AllIndicesOf(text, oldValue)) {
    const auto at = static_cast<std::size_t>(index);
    result += text.substr(copied, at - copied);
    result += newValue;
    copied = at + oldValue.size();
  }
  return result += text.substr(copied);
}

std::string ReplaceLastOccurrence(std::string_view text, std::string_view oldValue,
                                  std::string_view newValue) {
  std::string result(text);
  const std::size_t at = text.rfind(oldValue);
  return at == std::string_view::npos ? result : result.replace(at, oldValue.size(), newValue);
}

std::string RemoveLastOccurance(std::string_view text, std::string_view what) {
  return std::string(text.substr(0, text.rfind(what)));
}

std::string RemoveExtension(std::string_view text) { return std::string(text.substr(0, text.rfind('.'))); }

std::string NormalizePath(std::string_view path, char from, char to) {
  std::string result(path);
  std::ranges::replace(result, from, to);
  return result;
}

std::string RemoveEmojis(std::string_view text) {
  std::string result;
  for (std::size_t at = 0; at < text.size();) {
    const char32_t character = Utf8::Next(text, at);
    if (character <= 0xFFFF) Utf8::Append(result, character);
  }
  return result;
}

std::string RemoveLineBreaks(std::string_view text) {
  std::string result;
  for (const char c : text) {
    // The carriage return is dropped, not made a blank, so that "\r\n" leaves one blank instead of
    // two.
    if (c != '\r') result += c == '\t' || c == '\n' ? ' ' : c;
  }
  return result;
}

// An empty text counts as invisible, for no character speaks against it.
bool IsInvisible(std::string_view text) {
  for (std::size_t at = 0; at < text.size();)
    if (!IsInvisible(Utf8::Next(text, at))) return false;
  return true;
}

std::string ToValidFileName(std::string_view name) {
  std::string result;
  for (std::size_t at = 0; at < name.size();) {
    const char32_t character = Utf8::Next(name, at);
    Utf8::Append(result, character < ' ' || IsSeparator(character) ? '_' : character);
  }
  // Tested on the whole name after the replacing: ".." becomes "__", while "..." and ".a" stay as
  // they are.
  const bool leavesFolder = result == "." || result == "..";
  return leavesFolder ? std::string(result.size(), '_') : result;
}

std::string ToDownloadFileName(std::string_view path) {
  std::string result;
  // Empty parts are left out, and with them a leading slash: "/a//../b" becomes "a/__/b". After
  // the last part `begin` passes the size, which ends the loop.
  for (std::size_t begin = 0; begin <= path.size();) {
    const std::size_t end = std::min(path.find('/', begin), path.size());
    if (end > begin) {
      if (!result.empty()) result += '/';
      result += ToValidFileName(path.substr(begin, end - begin));
    }
    begin = end + 1;
  }
  return result;
}

std::string HexToUTF32(std::string_view hex) {
  std::string_view digits = hex;
  // With base 16 from_chars takes no prefix of its own and would stop at the "x".
  if (digits.starts_with("0x") || digits.starts_with("0X")) digits.remove_prefix(2);
  std::uint32_t value = 0;
  const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), value, 16);
  // Digits beyond 32 bits pass this test, since from_chars reads them to the end. Nothing is
  // appended for them, and the empty text below leads to std::out_of_range.
  if (error == std::errc::invalid_argument || end != digits.data() + digits.size())
    throw std::invalid_argument(fmt::format("\"{}\" is no hexadecimal number", hex));
  std::string character;
  if (error == std::errc()) Utf8::Append(character, value);
  if (character.empty()) throw std::out_of_range(fmt::format("\"{}\" is no code point", hex));
  return character;
}

std::string FormatArguments(std::string_view format, fmt::format_args arguments) {
  try {
    // Checked first, because vformat would already write out the whole width. The exception ends
    // in the same handler as those for damaged placeholders.
    if (IsTooWide(format)) throw fmt::format_error("a width is too large");
    return fmt::vformat(format, arguments);
  } catch (const fmt::format_error& error) {
    Log::Error("cannot fill \"{}\": {}", format, error.what());
    return std::string(format);
  }
}

}  // namespace Quorvel::Extension
