#include "sdk/common/more/EnumCase.h"

#include <fmt/format.h>

namespace Kelvora {

std::int64_t ReadEnum(const Quorvel::EnumInfo& info, const Quorvel::Json& json, StringCase style,
                      bool isStrict) {
  if (!json.IsText()) throw std::invalid_argument("Unexpected token when parsing enum.");
  const std::string& text = json.Text();
  // A single word fits several styles, so it counts as what WriteEnum makes of it.
  if (isStrict && StringCaseOf(text) != style && ToCase(text, style) != text) {
    constexpr std::array names{"LowerSnakeCase", "UpperSnakeCase", "LowerCamelCase", "UpperCamelCase",
                               "CamelSnakeCase"};
    throw std::invalid_argument(
        fmt::format("{} is not {} format", text, names[static_cast<std::size_t>(style)]));
  }
  if (const auto value = info.Find(ToCase(text, StringCase::UpperCamelCase))) return *value;
  throw std::invalid_argument(fmt::format("{} has no member {}", info.Name, text));
}

}  // namespace Kelvora
