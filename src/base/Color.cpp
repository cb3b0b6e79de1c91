/*
 * Reads colours from text and writes them back. Hex digits are unpacked directly, while names are
 * looked up in a palette shared by the whole program, with an optional percentage for the alpha.
 * The description for documents builds on the same two conversions; it writes hex, which can be
 * read without the palette.
 */
#include "base/Color.h"

#include "base/Records.h"
#include "base/Text.h"

namespace Quorvel {
namespace {

OrderedMap<std::string, Color>& Palette() {
  static OrderedMap<std::string, Color> palette;
  return palette;
}

std::optional<Color> FromHex(std::string_view digits) {
  if (digits.size() != 6 && digits.size() != 8) return std::nullopt;
  const std::optional<std::uint32_t> read = ToNumber<std::uint32_t>(digits, 16);
  if (!read) return std::nullopt;
  // Six digits get a full alpha appended: 336699 becomes 336699ff, so both lengths unpack with the
  // same shifts.
  const std::uint32_t value = digits.size() == 6 ? (*read << 8) | 0xff : *read;
  const auto part = [value](int shift) { return static_cast<float>((value >> shift) & 0xff) / 255; };
  return Color{part(24), part(16), part(8), part(0)};
}

}  // namespace

std::optional<Color> Color::From(std::string_view text) {
  if (text.starts_with('#')) return FromHex(text.substr(1));
  const std::size_t slash = text.find('/');
  const Color* named = Palette().Find(std::string(text.substr(0, slash)));
  if (!named) return std::nullopt;
  if (slash == std::string_view::npos) return *named;
  const std::optional<int> percent = ToNumber<int>(text.substr(slash + 1));
  if (!percent) return std::nullopt;
  // Scales the alpha that the palette gives: 0.8 with "/50" becomes 0.4.
  return named->WithAlpha(named->A * static_cast<float>(*percent) / 100);
}

std::string Color::ToText() const {
  const auto byte = [](float part) {
    return static_cast<int>(std::lround(std::clamp(part, 0.0f, 1.0f) * 255));
  };
  return fmt::format("#{:02x}{:02x}{:02x}{:02x}", byte(R), byte(G), byte(B), byte(A));
}

void Color::SetPalette(OrderedMap<std::string, Color> palette) { Palette() = std::move(palette); }

ValueType ValueTraits<Color>::Describe() {
  // Static, because the returned type keeps a pointer to it.
  static constexpr CustomAccess access{
      [](void* value, const Json& json, Reading& reading) {
        const auto color = Color::From(json.Text());
        if (color) {
          *static_cast<Color*>(value) = *color;
        } else {
          reading.Refuse(fmt::format("\"{}\" is no colour", json.Text()));
        }
        return color.has_value();
      },
      [](const void* value, const JsonRules&) { return Json(static_cast<const Color*>(value)->ToText()); }};
  ValueType type{.Kind = ValueKind::Custom, .Size = sizeof(Color), .Cpp = &typeid(Color)};
  type.Custom = &access;
  return type;
}

}  // namespace Quorvel
