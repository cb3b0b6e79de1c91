#pragma once

#include "engine/text/FontBook.h"
#include "engine/text/RichText.h"
#include "engine/text/TextStyle.h"

namespace Quorvel {

// What a run of characters looks like, with names looked up.
struct ResolvedLook {
  TextLook Tags;
  TextStyleRef Style;
  const ::Quorvel::Font* Font = nullptr;
};

// A text cut into glyphs, for every size and width.
struct ShapedText {
  struct Piece {
    const ::Quorvel::Font* Font = nullptr;  // none for inline pictures and line ends
    std::uint32_t Glyph = 0;
    std::uint32_t Look = 0;
    std::uint32_t Place = 0;  // byte in Plain
    float Advance = 0;        // in em
    glm::vec2 Offset{0};
    SpriteRef Sprite;
    bool IsBlank = false;
    bool EndsLine = false;
    bool MayBreakAfter = false;
    bool BeginsCharacter = true;  // marks belong to the glyph before them
  };
  std::string Plain;
  std::vector<ResolvedLook> Looks;
  std::vector<Piece> Pieces;
  std::vector<Piece> Ellipsis;
};

struct ShapeRules {
  TextStyleRef Style;
  std::string Font;  // "" is the style's
  bool HasTags = true;
  bool MayBeCut = false;  // prepares the dots of TextOverflow::Ellipsis
};
ShapedText ShapeText(FontBook& fonts, StyleBook& styles, std::string_view text, const ShapeRules& rules);

enum class TextOverflow {
  Show,      // texts may run out of their box
  Ellipsis,  // what doesn't fit ends in "…"
};

// How a shaped text is laid out. Lengths in UI units.
struct LayoutRules {
  glm::vec2 Box{0};  // 0 is unlimited
  float Size = 40;
  float SmallestSize = 0;  // above 0: the largest size from here to Size at which everything fits
  float LineSpacing = 0;   // percent of the size, on top of the usual distance
  TextAlign Align = TextAlign::Center;
  bool Wraps = true;
  TextOverflow Overflow = TextOverflow::Show;
  friend bool operator==(const LayoutRules&, const LayoutRules&) = default;
};

struct TextLine {
  std::uint32_t First = 0, End = 0;  // pieces
  float Left = 0, Width = 0;         // Left counts from the box's left edge, or from the middle without one
  float Baseline = 0;                // below the text's top, so mostly below 0
};

struct PlacedPiece {
  std::uint32_t Piece = 0;  // in ShapedText::Pieces, or behind them in Ellipsis
  glm::vec2 Origin{0};      // like TextLine
  float Size = 0;
};

struct TextLayout {
  float Size = 0;       // the one that best fit chose
  glm::vec2 Extent{0};  // what the text needs
  bool Fits = true;
  std::vector<TextLine> Lines;
  std::vector<PlacedPiece> Pieces;  // blanks left out
  glm::vec4 Reach{0};               // left, bottom, right, top of all pieces, outlines and shadows included
};

TextLayout LayOut(const ShapedText& text, const LayoutRules& rules);

}  // namespace Quorvel
