#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "base/Types.h"

namespace Quorvel {

// Red, green, blue and alpha from 0 to 1, not premultiplied. In documents "#rrggbb", "#rrggbbaa" or a name of
// the palette ("gold", "gold/50" for half its alpha).
struct Color {
  float R = 1, G = 1, B = 1, A = 1;
  friend bool operator==(const Color&, const Color&) = default;

  static std::optional<Color> From(std::string_view text);
  std::string ToText() const;
  Color WithAlpha(float alpha) const { return {R, G, B, alpha}; }
  friend Color operator*(const Color& a, const Color& b) {
    return {a.R * b.R, a.G * b.G, a.B * b.B, a.A * b.A};
  }
  // t is not clamped.
  static Color Mix(const Color& a, const Color& b, float t) {
    return {a.R + (b.R - a.R) * t, a.G + (b.G - a.G) * t, a.B + (b.B - a.B) * t, a.A + (b.A - a.A) * t};
  }

  // The named colours that documents may use. Loaded once from the style file.
  static void SetPalette(OrderedMap<std::string, Color> palette);
};

// Four channels of one byte each, as pictures and old documents keep them.
struct ByteColor {
  std::uint8_t R = 0, G = 0, B = 0, A = 0;
  friend bool operator==(const ByteColor&, const ByteColor&) = default;
};

template <>
struct ValueTraits<Color> {
  static ValueType Describe();
};

}  // namespace Quorvel
