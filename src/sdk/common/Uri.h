#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Kelvora {

// All but letters, digits and "-_.~" as "%41", so that no text can change what an address means.
std::string EscapeData(std::string_view text);
// "https://host/v1" and {"names", "a b"} are "https://host/v1/names/a%20b", also before a query.
std::string AddPath(std::string uri, const std::vector<std::string>& parts);
// "https://host/?a=1", then "&b=2"; without a value only the key.
std::string AddQueryParam(std::string uri, std::string_view key,
                          const std::optional<std::string>& value = std::nullopt);

}  // namespace Kelvora
