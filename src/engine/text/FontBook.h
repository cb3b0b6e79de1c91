#pragma once

#include "engine/Engine.h"
#include "engine/render/Texture.h"
#include "engine/text/FontFace.h"
#include "engine/text/FontList.h"

namespace Quorvel {

// A glyph that can be drawn.
struct SheetGlyph {
  TextureRef Sheet;  // none for blanks
  glm::vec4 Uv{0};   // left, bottom, right, top
  glm::vec4 Box{0};  // the same relative to the glyph's origin, in em
};

// A font by its name in assets/styles/fonts.json, or a font file of the system.
class Font {
 public:
  const std::string& Name() const { return name_; }
  const FontFace& Face() const { return *face_; }
  float Weight() const { return entry_.Weight; }  // what it is bolder than its file, in em

 private:
  friend class FontBook;
  std::string name_;
  FontEntry entry_;
  std::shared_ptr<FontFace> face_;
  std::unordered_map<std::uint32_t, SheetGlyph> glyphs_;
};

// All fonts, and the sheets with their glyphs. Common letters were measured when the game was built; the
// others follow when they are first shown, a few a frame.
class FontBook final : public EngineSystem {
 public:
  static constexpr Phase RunsIn = Phase::Layout;
  explicit FontBook(Engine& engine);
  void Step(double deltaTime) override;

  // The main font when there is none of that name, which is reported once. Fonts live as long as the book.
  const Font& Find(const std::string& name);
  const Font& Main() const { return *main_; }
  // Where characters are looked for that a font lacks, in this order: names, or paths of font files. What is
  // missing is left out.
  void SetFallbacks(const std::vector<std::string>& names);
  const std::vector<std::string>& Fallbacks() const { return fallbackNames_; }
  // `preferred`, or the first fallback that has the character. None when no font has it.
  const Font* FontFor(char32_t character, const Font& preferred);
  // Grows when the fallbacks change: texts then choose their fonts anew.
  std::uint32_t Version() const { return version_; }

  // None when the glyph has to wait for one of the next frames. MissingGlyph is the box.
  const SheetGlyph* Get(const Font& font, std::uint32_t glyph);
  // How many glyphs may be measured in a frame; pictures in tests want all at once.
  void SetGlyphsPerFrame(int count) { perFrame_ = left_ = count; }

  // The font files of the operating system, for fallbacks.
  static std::vector<std::filesystem::path> SystemFonts();

 private:
  // Only code may name files; texts come from anywhere.
  Font* Open(const std::string& name, bool mayBeFile = false);
  void LoadPacked();
  SheetGlyph Measure(const Font& font, std::uint32_t glyph);

  Engine& engine_;
  FontList list_;
  std::map<std::string, std::unique_ptr<Font>, std::less<>> fonts_;  // none: cannot be opened
  const Font* main_ = nullptr;
  std::vector<std::string> fallbackNames_;
  std::unordered_map<char32_t, const Font*> found_;  // among the fallbacks
  std::uint32_t version_ = 1;

  struct Sheet {
    std::shared_ptr<Texture> Pixels;
    SheetPlan Plan;
  };
  std::vector<Sheet> sheets_;
  std::optional<PackedSheet> packed_;
  int perFrame_ = 8, left_ = 8;
  bool isWaiting_ = false;
};

}  // namespace Quorvel
