#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace Quorvel::Base64 {

std::string Encode(std::string_view bytes);
// Blanks and line breaks between the characters don't count. None for what is no Base64 text.
std::optional<std::string> Decode(std::string_view text);

}  // namespace Quorvel::Base64
