#pragma once

#include <cstdint>
#include <glm/glm.hpp>
#include <span>
#include <vector>

namespace Quorvel {

// How far around a letter's outline the distances reach, in em. Outlines and shadows can't be wider.
inline constexpr float FieldReach = 0.1875f;

// A glyph as a field of distances: 128 on the outline of the letter, more inside, 0 and 255 at FieldReach.
// Rows run from the top down.
struct GlyphField {
  int Width = 0, Height = 0;
  glm::vec4 Box{0};  // left, bottom, right, top of the picture relative to the glyph's origin, in em
  std::vector<std::uint8_t> Pixels;
};

struct OutlineLine {
  glm::vec2 From, To;  // in em, y up
};

// Measures a closed outline. `weight` (in em) makes the letter bolder all around and rounds its corners.
// Outlines that are larger than any letter give an empty field.
GlyphField MakeGlyphField(std::span<const OutlineLine> outline, float pixelsPerEm, float weight = 0);

// The box that stands for a character that no font has.
std::vector<OutlineLine> MissingGlyphOutline();
inline constexpr float MissingGlyphAdvance = 0.62f;

}  // namespace Quorvel
