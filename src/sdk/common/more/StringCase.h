#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Identifiers in the ways of writing that services use for one and the same name.
namespace Kelvora {

enum class StringCase {
  LowerSnakeCase,  // user_name
  UpperSnakeCase,  // USER_NAME
  LowerCamelCase,  // userName
  UpperCamelCase,  // UserName
  CamelSnakeCase   // User_Name
};

// "value2Max" is value, 2, Max. Once a capital has followed a small letter, each further capital begins a
// word: "myHTTPServer" is my, H, T, T, P, Server, but "HTTPServer" is one word.
std::vector<std::string> WordBreaks(std::string_view text);
std::string ToCase(std::string_view text, StringCase style);
std::string Lowered(std::string_view text);  // what is no letter of ASCII stays
// None where several fit, as for a single word in small letters.
std::optional<StringCase> StringCaseOf(std::string_view text);

}  // namespace Kelvora
