#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Kelvora {

// All but letters, digits and "-_.~" as "%41", so that no text can change what an address means.
std::string EscapeData(std::string_view text);
// "https://host/v1" and {"names", "a b"} are "https://host/v1/names/a%20b".
std::string AddPath(std::string uri, const std::vector<std::string>& parts);

}  // namespace Kelvora
