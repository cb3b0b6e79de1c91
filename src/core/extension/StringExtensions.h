#pragma once

#include <fmt/format.h>

#include <string>
#include <string_view>
#include <vector>

// Texts are UTF-8. Lengths count code points and no function cuts inside one; positions are bytes.
namespace Quorvel::Extension {

// The first `length` code points.
std::string Truncate(std::string_view text, int length);

// --- Case

std::string ToCamelCase(std::string_view text);      // LevelEnd: levelEnd
std::string ToTitleCase(std::string_view text);      // level_end_popup: levelEndPopup
std::string ToProperCase(std::string_view text);     // new world: New World
std::string SplitCamelCase(std::string_view text);   // XMLFileName: XML File Name
std::string SplitPascalCase(std::string_view text);  // myValue: My Value
std::string ToUpperAt(std::string_view text, int position);

// --- Searching and replacing

bool Contains(std::string_view source, std::string_view toCheck, bool ignoreCase = false);
// Of the n-th one, counted from 1; -1 when there are fewer.
int IndexOfNth(std::string_view text, char character, int n);
// Of matches that do not overlap. Throws std::invalid_argument for an empty search text.
std::vector<int> AllIndicesOf(std::string_view text, std::string_view searched);
std::string ReplaceAll(std::string_view text, std::string_view oldValue, std::string_view newValue);
std::string ReplaceLastOccurrence(std::string_view text, std::string_view oldValue,
                                  std::string_view newValue);
// The text before the last occurrence; the whole text without one.
std::string RemoveLastOccurance(std::string_view text, std::string_view what);
std::string RemoveExtension(std::string_view text);
std::string NormalizePath(std::string_view path, char from = '/', char to = '\\');

// --- Cleaning what players and servers send

std::string RemoveEmojis(std::string_view text);      // all characters beyond U+FFFF
std::string RemoveLineBreaks(std::string_view text);  // tabs and line feeds become blanks
bool IsInvisible(std::string_view text);              // only blanks of any kind, joiners and other marks
// A name that stays inside its folder; ordinary names are unchanged.
std::string ToValidFileName(std::string_view name);
// The same for each part of a relative path.
std::string ToDownloadFileName(std::string_view path);

// The character of a code point in hexadecimal, with or without 0x. Throws std::invalid_argument or
// std::out_of_range.
std::string HexToUTF32(std::string_view hex);

// --- Filling texts that come from data

std::string FormatArguments(std::string_view format, fmt::format_args arguments);

// Fills {0}, {1} ... A text with damaged placeholders is logged and returned as it is.
template <class... A>
std::string FormatWith(std::string_view format, const A&... arguments) {
  return FormatArguments(format, fmt::make_format_args(arguments...));
}

}  // namespace Quorvel::Extension
