/*
 * Decodes, encodes and measures UTF-8 and maps the case of letters. Next does the decoding for
 * First and Length, so all three agree on what counts as one code point, damaged bytes included.
 */
#include "base/Utf8.h"

#include <clocale>
#include <cwctype>

namespace Quorvel::Utf8 {
namespace {

// A fixed locale, so that case mapping does not follow the language of the device.
locale_t CaseRules() {
  static const locale_t rules = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
  return rules;
}

bool IsCodePoint(char32_t value) { return value < 0x110000 && (value < 0xD800 || value > 0xDFFF); }

}  // namespace

// `at` must lie inside the text. After damage it has moved by one byte only, so reading resumes at
// the very next byte and loops over a text still end.
char32_t Next(std::string_view text, std::size_t& at) {
  const auto byte = [&](std::size_t i) { return static_cast<unsigned char>(text[i]); };
  const unsigned char lead = byte(at++);
  if (lead < 0x80) return lead;
  const int more = lead >= 0xF0 ? 3 : lead >= 0xE0 ? 2 : 1;
  // 80 to BF cannot begin a code point, C0 and C1 could only begin overlong forms, and above F4
  // lies nothing valid.
  if (lead < 0xC2 || lead > 0xF4 || at + static_cast<std::size_t>(more) > text.size()) return 0xFFFD;
  // Keeps the payload of the lead byte. E2 82 AC has two more bytes: the mask 0x0F leaves 2, then
  // come 0x82 and 0x20AC.
  char32_t value = lead & (0x3Fu >> more);
  for (int i = 0; i < more; ++i) {
    const unsigned char next = byte(at + static_cast<std::size_t>(i));
    if ((next & 0xC0) != 0x80) return 0xFFFD;
    value = (value << 6) | (next & 0x3F);
  }
  constexpr std::array<char32_t, 4> lowest{0, 0x80, 0x800, 0x10000};
  // Refuses overlong forms: E0 80 AF would give 0x2F, which is below 0x800.
  if (value < lowest[static_cast<std::size_t>(more)] || !IsCodePoint(value)) return 0xFFFD;
  at += static_cast<std::size_t>(more);
  return value;
}

void Append(std::string& text, char32_t codePoint) {
  const auto add = [&](char32_t bits) { text += static_cast<char>(static_cast<unsigned char>(bits)); };
  if (!IsCodePoint(codePoint)) return;
  if (codePoint < 0x80) {
    add(codePoint);
  } else if (codePoint < 0x800) {
    add(0xC0 | (codePoint >> 6)), add(0x80 | (codePoint & 0x3F));
  } else if (codePoint < 0x10000) {
    add(0xE0 | (codePoint >> 12)), add(0x80 | ((codePoint >> 6) & 0x3F)), add(0x80 | (codePoint & 0x3F));
  } else {
    add(0xF0 | (codePoint >> 18)), add(0x80 | ((codePoint >> 12) & 0x3F));
    add(0x80 | ((codePoint >> 6) & 0x3F)), add(0x80 | (codePoint & 0x3F));
  }
}

std::string_view First(std::string_view text, std::size_t count) {
  std::size_t at = 0;
  for (; count > 0 && at < text.size(); --count) Next(text, at);
  return text.substr(0, at);
}

std::size_t Length(std::string_view text) {
  std::size_t at = 0, length = 0;
  for (; at < text.size(); ++length) Next(text, at);
  return length;
}

bool AreSameInAnyCase(std::string_view a, std::string_view b) {
  // Bytes of longer sequences are 0x80 or above and stay as they are, so É and é differ here.
  const auto lower = [](char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c - 'A' + 'a') : c; };
  return std::ranges::equal(a, b, {}, lower, lower);
}

char32_t ToUpper(char32_t codePoint) {
  return static_cast<char32_t>(towupper_l(static_cast<wint_t>(codePoint), CaseRules()));
}
char32_t ToLower(char32_t codePoint) {
  return static_cast<char32_t>(towlower_l(static_cast<wint_t>(codePoint), CaseRules()));
}

}  // namespace Quorvel::Utf8
