#pragma once

#include "engine/scene/Component.h"

namespace Quorvel {

// Scripts that have fonts of their own.
enum class SpecialGlyphs {
  Fallback = -1,
  Unicode,
  SimplifiedChinese,
  TraditionalChinese,
  Japanese,
  Korean,
  Russian
};

// Fonts for one script, by their names in assets/styles/fonts.json: one whose common letters the build has
// measured, and one whose letters are measured when they are first shown. Both may be the same.
struct FontFallbackSolution {
  SpecialGlyphs glyphs = SpecialGlyphs::Unicode;
  std::string fontPath, dynamicFontPath;

  bool IsSet() const { return !fontPath.empty() && !dynamicFontPath.empty(); }
};

// Chooses where letters are looked for that the main font lacks: first the fonts of the language's own
// script, then the other scripts', some of the system's fonts, and the last resort.
class FontsFallbackManager : public Component {
  COMPONENT_BODY(FontsFallbackManager)
 public:
  static constexpr std::size_t fallbackCount = 3;  // of the system's fonts

  void UpdateFallbackFonts(std::string_view language);
  static SpecialGlyphs GetLanguagePrimaryGlyphs(std::string_view language);
  // The best of the system's fonts from each group in turns, then the last resort.
  std::vector<std::string> GetFallbackOsFont(const std::vector<std::filesystem::path>& systemFonts) const;
  std::vector<std::string> GameFonts(std::string_view language) const;

 protected:
  void OnWake() override;

 private:
  std::vector<FontFallbackSolution> fallbackSolutions_;
  std::string mainFont_, fallbackFont_;
};

// The text within a tag that has it written in a font of the system.
std::string InSystemFont(const std::string& text);

}  // namespace Quorvel
