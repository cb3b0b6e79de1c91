#include "sdk/common/more/StringCase.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>

namespace Kelvora {
namespace {

// Identifiers are made of plain letters.
bool IsUpper(char c) { return c >= 'A' && c <= 'Z'; }
bool IsLower(char c) { return c >= 'a' && c <= 'z'; }
bool IsDigit(char c) { return c >= '0' && c <= '9'; }
bool IsSpace(char c) { return c == ' ' || (c >= '\t' && c <= '\r'); }
char Upper(char c) { return IsLower(c) ? static_cast<char>(c - 'a' + 'A') : c; }
char Lower(char c) { return IsUpper(c) ? static_cast<char>(c - 'A' + 'a') : c; }

constexpr std::array caseNames{"LowerSnakeCase", "UpperSnakeCase", "LowerCamelCase", "UpperCamelCase",
                               "CamelSnakeCase"};

}  // namespace

std::vector<std::string_view> WordBreaks(std::string_view text) {
  while (!text.empty() && IsSpace(text.front())) text.remove_prefix(1);
  while (!text.empty() && IsSpace(text.back())) text.remove_suffix(1);
  std::vector<std::string_view> words;
  if (text.empty()) return words;
  bool wasDigit = IsDigit(text[0]), wasHigh = wasDigit || IsUpper(text[0]);
  bool isBoundary = false, hasHump = false;
  std::size_t start = 0, end = 1;  // of the current word
  for (std::size_t i = 1; i < text.size(); ++i) {
    const char c = text[i];
    if (IsSpace(c) || c == '_' || c == '-') {
      isBoundary = true;
      continue;
    }
    if (IsDigit(c) != wasDigit) isBoundary = true;
    const bool isHump = IsUpper(c) && !wasHigh;
    if (isHump || isBoundary || (hasHump && wasHigh && IsUpper(c))) {
      words.push_back(text.substr(start, end - start));
      start = i;
    }
    hasHump |= isHump;
    wasDigit = IsDigit(c), wasHigh = wasDigit || IsUpper(c);
    isBoundary = false;
    end = i + 1;
  }
  words.push_back(text.substr(start, end - start));
  return words;
}

std::string ToCase(std::string_view text, StringCase stringCase) {
  using enum StringCase;
  const bool isSnake = stringCase != LowerCamelCase && stringCase != UpperCamelCase;
  std::string result;
  for (const std::string_view word : WordBreaks(text)) {
    if (isSnake && !result.empty()) result += '_';
    const std::size_t start = result.size();
    for (const char c : word) result += stringCase == UpperSnakeCase ? Upper(c) : Lower(c);
    const bool isCapital = stringCase == UpperCamelCase || stringCase == CamelSnakeCase ||
                           (stringCase == LowerCamelCase && start > 0);
    if (isCapital) result[start] = Upper(result[start]);
  }
  return result;
}

std::optional<StringCase> StringCaseOf(std::string_view text) {
  using enum StringCase;
  if (!std::ranges::all_of(text, [](char c) { return IsUpper(c) || IsLower(c) || c == '_'; }))
    return std::nullopt;
  const bool hasUpper = std::ranges::any_of(text, IsUpper), hasLower = std::ranges::any_of(text, IsLower);
  if (!text.contains('_')) {
    if (!hasUpper || !hasLower) return std::nullopt;
    return IsUpper(text[0]) ? UpperCamelCase : LowerCamelCase;
  }
  if (!hasUpper && !hasLower) return std::nullopt;
  if (!hasUpper) return LowerSnakeCase;
  if (!hasLower) return UpperSnakeCase;
  bool startsWord = true;
  for (const char c : text) {
    if (startsWord ? !IsUpper(c) : IsUpper(c)) return std::nullopt;
    startsWord = c == '_';
  }
  return startsWord ? std::nullopt : std::optional(CamelSnakeCase);
}

std::int64_t ReadEnum(const Quorvel::EnumInfo& info, const Quorvel::Json& json, StringCase stringCase,
                      bool isStrict) {
  if (!json.IsText()) throw std::invalid_argument("Unexpected token when parsing enum.");
  const std::string& text = json.Text();
  // A single word has no case of its own, but is what WriteEnum makes of it.
  if (isStrict && StringCaseOf(text) != stringCase && ToCase(text, stringCase) != text) {
    throw std::invalid_argument(
        fmt::format("{} is not {} format", text, caseNames[static_cast<std::size_t>(stringCase)]));
  }
  if (const auto value = info.Find(ToCase(text, StringCase::UpperCamelCase))) return *value;
  throw std::invalid_argument(fmt::format("{} has no member {}", info.Name, text));
}

}  // namespace Kelvora
