#include "engine/text/Palette.h"

#include "base/Color.h"
#include "base/Files.h"
#include "base/Json.h"
#include "base/Log.h"

namespace Quorvel {

void LoadPalette(const std::filesystem::path& assets) {
  const std::filesystem::path file = assets / "styles" / "palette.json";
  if (std::error_code ignored; !std::filesystem::exists(file, ignored)) return;
  const auto text = Files::Read(file);
  const auto json =
      text ? Json::Parse(*text, Json::Comments::Allow) : std::unexpected(JsonError{.Message = text.error()});
  if (!json) {
    Log::Error("{}: {}", file.string(), json.error().ToText());
    return;
  }
  OrderedMap<std::string, Color> palette;
  for (const JsonMember& member : json->Members()) {
    const std::string& value = member.Value.Text();
    const auto color = value.starts_with('#') ? Color::From(value) : std::nullopt;
    if (color) {
      palette[member.Key] = *color;
    } else {
      Log::Error("{}: \"{}\" is no colour (#rrggbb or #rrggbbaa)", file.string(), member.Key);
    }
  }
  Color::SetPalette(std::move(palette));
}

}  // namespace Quorvel
