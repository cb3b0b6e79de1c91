#include "sdk/common/more/StringCase.h"

#include <algorithm>
#include <set>

namespace Kelvora {
namespace {

bool IsLower(char c) { return c >= 'a' && c <= 'z'; }
bool IsUpper(char c) { return c >= 'A' && c <= 'Z'; }
bool IsDigit(char c) { return c >= '0' && c <= '9'; }
bool IsBlank(char c) { return c == ' ' || (c >= '\t' && c <= '\r'); }
char Lower(char c) { return IsUpper(c) ? static_cast<char>(c + ('a' - 'A')) : c; }
char Upper(char c) { return IsLower(c) ? static_cast<char>(c - ('a' - 'A')) : c; }

}  // namespace

std::vector<std::string> WordBreaks(std::string_view text) {
  while (!text.empty() && IsBlank(text.front())) text.remove_prefix(1);
  while (!text.empty() && IsBlank(text.back())) text.remove_suffix(1);
  std::vector<std::string> words;
  if (text.empty()) return words;
  words.emplace_back(1, text[0]);
  bool wasDigit = IsDigit(text[0]), wasHigh = wasDigit || IsUpper(text[0]);
  bool isBoundary = false, hasHump = false;
  for (const char c : text.substr(1)) {
    if (IsBlank(c) || c == '_' || c == '-') {
      isBoundary = true;
      continue;
    }
    isBoundary |= IsDigit(c) != wasDigit;
    const bool isHump = IsUpper(c) && !wasHigh;
    hasHump |= isHump;
    if (isHump || isBoundary || (hasHump && wasHigh && IsUpper(c))) words.emplace_back();
    words.back() += c;
    wasDigit = IsDigit(c);
    wasHigh = wasDigit || IsUpper(c);
    isBoundary = false;
  }
  return words;
}

std::string ToCase(std::string_view text, StringCase style) {
  using enum StringCase;
  const bool isSnake = style != LowerCamelCase && style != UpperCamelCase;
  std::string result;
  for (std::string& word : WordBreaks(text)) {
    std::ranges::transform(word, word.begin(), style == UpperSnakeCase ? Upper : Lower);
    if (style != LowerSnakeCase) word[0] = Upper(word[0]);
    if (isSnake && !result.empty()) result += '_';
    result += word;
  }
  if (style == LowerCamelCase && !result.empty()) result[0] = Lower(result[0]);
  return result;
}

std::string Lowered(std::string_view text) {
  std::string lowered(text);
  std::ranges::transform(lowered, lowered.begin(), Lower);
  return lowered;
}

std::optional<StringCase> StringCaseOf(std::string_view text) {
  using enum StringCase;
  if (text.empty() || !std::ranges::all_of(text, [](char c) { return IsLower(c) || IsUpper(c) || c == '_'; }))
    return std::nullopt;
  std::set fitting{LowerSnakeCase, UpperSnakeCase, LowerCamelCase, UpperCamelCase, CamelSnakeCase};
  const auto ruleOut = [&](bool condition, std::initializer_list<StringCase> styles) {
    for (const StringCase style : styles) {
      if (condition) fitting.erase(style);
    }
  };
  const bool hasLower = std::ranges::any_of(text, IsLower), hasUpper = std::ranges::any_of(text, IsUpper);
  const bool hasLine = text.find('_') != std::string_view::npos;
  ruleOut(hasLine, {UpperCamelCase, LowerCamelCase});
  ruleOut(!hasLine, {CamelSnakeCase, UpperSnakeCase, LowerSnakeCase});
  ruleOut(hasLower, {UpperSnakeCase});
  ruleOut(hasUpper, {LowerSnakeCase});
  ruleOut(!hasLower, {LowerCamelCase, CamelSnakeCase, UpperCamelCase, LowerSnakeCase});
  ruleOut(!hasUpper, {LowerCamelCase, CamelSnakeCase, UpperCamelCase, UpperSnakeCase});
  ruleOut(IsLower(text[0]), {UpperCamelCase});
  ruleOut(IsUpper(text[0]), {LowerCamelCase});
  // A capital at the start of each word, and nowhere else.
  char before = '_';
  for (const char c : text) {
    ruleOut(before == '_' ? !IsUpper(c) : IsUpper(c), {CamelSnakeCase});
    before = c;
  }
  ruleOut(before == '_', {CamelSnakeCase});
  return fitting.size() == 1 ? std::optional(*fitting.begin()) : std::nullopt;
}

}  // namespace Kelvora
