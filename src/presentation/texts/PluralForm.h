#pragma once

#include <string_view>

namespace Quorvel {

// The name of the form that a language ("ru", "pt-BR") uses for n things, as texts have it. What isn't listed
// counts like English: "one" for 1 alone, else "other".
std::string_view PluralForm(std::string_view languageCode, int n);

}  // namespace Quorvel
