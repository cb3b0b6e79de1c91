#pragma once

#include "engine/render/DrawList.h"
#include "engine/text/TextLayout.h"

namespace Quorvel {

// The corners of a text's pictures, in the order in which they are drawn: all shadows, all outlines, all
// faces.
struct TextMesh {
  struct Batch {
    TextureRef Sheet;
    SpriteRef Fill;  // a picture in the letters
    std::uint32_t First = 0, End = 0;
  };
  std::vector<DrawVertex> Corners;  // four for each glyph, in UI units from the text's top left
  std::vector<Batch> Batches;
  bool IsComplete = true;  // false: some glyphs are not measured yet, build it again in the next frame
};

struct TextPaint {
  Color Tint;                      // multiplies the faces
  std::optional<Color> Top, Foot;  // in place of the style's face
};

TextMesh BuildMesh(FontBook& fonts, const ShapedText& text, const TextLayout& layout, const TextPaint& paint);

}  // namespace Quorvel
