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
    bool BeginsCharacter = true;            // marks belong to the glyph before them
    std::uint8_t Level = 0, LineLevel = 0;  // see Stretch; 0 unless IsTurned
  };
  std::string Plain;
  std::vector<ResolvedLook> Looks;
  std::vector<Piece> Pieces;  // in the order of reading
  std::vector<Piece> Ellipsis;
  bool IsTurned = false;  // has letters that are read from right to left

  // Those of Ellipsis count on behind Pieces.
  const Piece& At(std::uint32_t piece) const {
    return piece < Pieces.size() ? Pieces[piece] : Ellipsis[piece - Pieces.size()];
  }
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
  float Start = 0;     // of its first piece: left of Left where blanks end a line from the right
  bool IsCut = false;  // dots follow the last piece
};

struct PlacedPiece {
  std::uint32_t Piece = 0;  // for ShapedText::At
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

// Where a caret stands before a byte of the text, in a line that the byte belongs to; like TextLine::Left.
float CaretIn(const ShapedText& text, const TextLine& line, float size, std::size_t byte);

// The pieces of a line, its dots included, as they stand from left to right.
std::vector<std::uint32_t> FromLeftToRight(const ShapedText& text, const TextLine& line);
template <class Call>
void WalkFromLeft(const ShapedText& text, const TextLine& line, const Call& call) {
  if (text.IsTurned) {
    for (const std::uint32_t piece : FromLeftToRight(text, line)) call(piece);
    return;
  }
  for (std::uint32_t piece = line.First; piece < line.End; ++piece) call(piece);
  const auto dots = static_cast<std::uint32_t>(text.Pieces.size());
  for (std::uint32_t dot = 0; line.IsCut && dot < text.Ellipsis.size(); ++dot) call(dots + dot);
}

}  // namespace Quorvel
