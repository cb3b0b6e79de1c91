#pragma once

#include <string>
#include <string_view>

// Texts are UTF-8 everywhere. Lengths that players notice count code points; positions are bytes.
namespace Quorvel::Utf8 {

// The code point that begins at the byte `at`, which moves behind it. A damaged byte counts as one U+FFFD.
char32_t Next(std::string_view text, std::size_t& at);
// Nothing for what is no code point.
void Append(std::string& text, char32_t codePoint);
// The first `count` code points, as many as there are.
std::string_view First(std::string_view text, std::size_t count);
std::size_t Length(std::string_view text);

// For names of the program and of documents, whose letters are plain ones.
bool AreSameInAnyCase(std::string_view a, std::string_view b);

char32_t ToUpper(char32_t codePoint);
char32_t ToLower(char32_t codePoint);

}  // namespace Quorvel::Utf8
