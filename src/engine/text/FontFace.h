#pragma once

#include <expected>
#include <filesystem>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/text/GlyphField.h"

namespace Quorvel {

// Stands for a character without a glyph; drawn as a box.
inline constexpr std::uint32_t MissingGlyph = 0xffffffff;

// A glyph in a shaped piece of text. Lengths are in em: they hold for every size.
struct ShapedGlyph {
  std::uint32_t Glyph = 0;
  std::uint32_t Place = 0;  // the byte of the text that it starts with
  float Advance = 0;
  glm::vec2 Offset{0};
};

// One face of a font file. The file is checked when it is opened; a damaged one is refused.
class FontFace {
 public:
  static std::expected<std::shared_ptr<FontFace>, std::string> Open(const std::filesystem::path& file,
                                                                    int index = 0);
  ~FontFace();
  FontFace(const FontFace&) = delete;

  float CapHeight() const { return capHeight_; }  // in em

  std::uint32_t GlyphOf(char32_t character) const;  // 0 when the font lacks it
  bool Has(char32_t character) const { return GlyphOf(character) != 0; }
  // Turns the bytes from `begin` to `end` of a text into glyphs in the order of reading, with kerning and
  // marks in place. What lies around them is looked at for the forms of letters, but gives no glyphs. All of
  // them are read in one direction; glyphs from right to left are to be placed backwards.
  void Shape(std::string_view text, std::size_t begin, std::size_t end, std::vector<ShapedGlyph>& glyphs,
             bool isFromRight = false) const;
  // Straight lines close enough to the letter's curves.
  std::vector<OutlineLine> Outline(std::uint32_t glyph) const;

 private:
  struct Parts;
  explicit FontFace(std::unique_ptr<Parts> parts);
  std::unique_ptr<Parts> parts_;
  float capHeight_ = 0.7f;
};

}  // namespace Quorvel
