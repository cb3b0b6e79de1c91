/*
 * Reads named colours from a JSON file and hands them over in one go at the end, so an unreadable
 * file leaves the palette in use untouched.
 */
#include "engine/text/Palette.h"

#include "base/Color.h"
#include "base/Files.h"
#include "base/Json.h"
#include "base/Log.h"

namespace Quorvel {

void LoadPalette(const std::filesystem::path& assets) {
  const std::filesystem::path file = assets / "styles" / "palette.json";
  if (std::error_code ignored; !std::filesystem::exists(file, ignored)) return;
  const auto json = Files::ReadJson(file);
  if (!json) return Log::Error("{}", json.error());
  OrderedMap<std::string, Color> palette;
  for (const JsonMember& member : json->Members()) {
    const std::string& value = member.Value.Text();
    // Only hex values count, so an entry can't be defined by the name of another.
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
