/*
 * Builds the ordered list of fallback font names and hands it to the FontBook. UpdateFallbackFonts
 * joins two lists: GameFonts, which sorts the configured solutions by script with the language's
 * own in front, and GetFallbackOsFont, which picks known files among the system's fonts and ends
 * with fallbackFont_. InSystemFont later reads the list back from the FontBook and counts from its
 * end, so the order in which the names are joined matters to both.
 */
#include "presentation/texts/FontsFallbackManager.h"

#include "base/Contains.h"
#include "core/Assert.h"
#include "engine/Engine.h"
#include "engine/text/FontBook.h"

namespace Quorvel {

ENUM(SpecialGlyphs, Fallback, Unicode, SimplifiedChinese, TraditionalChinese, Japanese, Korean, Russian)
RECORD(FontFallbackSolution, glyphs, fontPath, dynamicFontPath)
COMPONENT(FontsFallbackManager, Component, FIELDS(fallbackSolutions_, mainFont_, fallbackFont_))

namespace {

// Files that the systems bring along, the best first: Android, its older releases, iOS, Windows, Linux.
constexpr std::array<std::array<std::string_view, 4>, 5> osFallbackFonts{{
    {"RobotoCondensed-Regular.ttf", "RobotoCondensed-Medium.ttf", "Roboto-Regular.ttf", "Roboto-Medium.ttf"},
    {"NotoSans.ttf", "DroidSans.ttf"},
    {"AvenirNextCondensed.ttc", "HelveticaNeue.ttc", "AppleSDGothicNeo.ttc"},
    {"Arial.ttf", "Tahoma.ttf", "Verdana.ttf"},
    {"DejaVuSansCondensed-Bold.ttf", "DejaVuSans-Bold.ttf", "LiberationSans-Bold.ttf", "FreeSansBold.ttf"},
}};

// Makes names comparable whatever their case and spaces: "Simplified Chinese" and
// "SimplifiedChinese" both become "SIMPLIFIEDCHINESE".
std::string InOneWord(std::string_view name) {
  std::string word;
  for (const char letter : name) {
    // std::toupper is undefined for most negative values, which a plain char outside ASCII can
    // have, hence the unsigned char.
    if (letter != ' ') word += static_cast<char>(std::toupper(static_cast<unsigned char>(letter)));
  }
  return word;
}

}  // namespace

void FontsFallbackManager::OnWake() {
  Assert::IsFalse(mainFont_.empty(), "mainFont");
  Assert::IsFalse(fallbackFont_.empty(), "fallbackFont");
}

SpecialGlyphs FontsFallbackManager::GetLanguagePrimaryGlyphs(std::string_view language) {
  const std::string wanted = InOneWord(language);
  for (const auto glyphs :
       {SpecialGlyphs::Fallback, SpecialGlyphs::SimplifiedChinese, SpecialGlyphs::TraditionalChinese,
        SpecialGlyphs::Japanese, SpecialGlyphs::Korean, SpecialGlyphs::Russian}) {
    if (InOneWord(NameOf(glyphs)) == wanted) return glyphs;
  }
  return SpecialGlyphs::Unicode;
}

std::vector<std::string> FontsFallbackManager::GameFonts(std::string_view language) const {
  const SpecialGlyphs primary = GetLanguagePrimaryGlyphs(language);
  std::vector<const FontFallbackSolution*> ordered;
  for (const FontFallbackSolution& solution : fallbackSolutions_) ordered.push_back(&solution);
  // The weight is the enum value plus one, times 100 for the primary script. With Japanese as
  // primary, Japanese weighs 400, Russian 6, Korean 5 and Fallback 0, so that Fallback stays last.
  std::ranges::stable_sort(ordered, std::greater(), [&](const FontFallbackSolution* solution) {
    return (static_cast<int>(solution->glyphs) + 1) * (solution->glyphs == primary ? 100 : 1);
  });
  std::vector<std::string> names;
  const auto take = [&](const std::string& name) {
    if (!name.empty() && !Contains(names, name)) names.push_back(name);
  };
  for (const FontFallbackSolution* solution : ordered) {
    if (solution->glyphs == primary && primary != SpecialGlyphs::Unicode) take(solution->fontPath);
    take(solution->dynamicFontPath);
  }
  return names;
}

std::vector<std::string> FontsFallbackManager::GetFallbackOsFont(
    const std::vector<std::filesystem::path>& systemFonts) const {
  std::array<std::vector<std::pair<std::size_t, std::string>>, osFallbackFonts.size()> groups;
  for (const std::filesystem::path& path : systemFonts) {
    const std::string text = path.string();
    for (std::size_t group = 0; group < groups.size(); ++group) {
      const auto& names = osFallbackFonts[group];
      // Rows with fewer than four names are padded with empty views. Each text contains an empty
      // one, so without the test every path that gets this far would match such a row.
      const auto found = std::ranges::find_if(
          names, [&](std::string_view name) { return !name.empty() && text.contains(name); });
      if (found == names.end()) continue;
      groups[group].emplace_back(found - names.begin(), text);
      break;
    }
  }
  for (auto& group : groups) std::ranges::stable_sort(group, {}, &std::pair<std::size_t, std::string>::first);

  std::vector<std::string> taken;
  // A first value of 1 lets the loop begin with nothing taken; a pass that adds nothing ends it.
  // With two Roboto files and Arial, pass 0 takes the better Roboto and Arial, pass 1 the other
  // Roboto.
  for (std::size_t pass = 0, before = 1; taken.size() < fallbackCount && before != taken.size(); ++pass) {
    before = taken.size();
    for (const auto& group : groups) {
      if (pass < group.size() && taken.size() < fallbackCount) taken.push_back(group[pass].second);
    }
  }
  Assert::IsFalse(taken.empty(), "no font of the system is known");
  taken.push_back(fallbackFont_);
  return taken;
}

void FontsFallbackManager::UpdateFallbackFonts(std::string_view language) {
  std::vector<std::string> names = GameFonts(language);
  for (std::string& name : GetFallbackOsFont(FontBook::SystemFonts())) names.push_back(std::move(name));
  GetEngine().System<FontBook>().SetFallbacks(names);
}

// The system's fonts stand among the fallbacks just before the game's own last resort.
std::string InSystemFont(const std::string& text) {
  const std::vector<std::string>& fonts = Engine::Current().System<FontBook>().Fallbacks();
  // With the fallbacks A, S1, S2, S3 and the last resort, the size is 5 and index 3 picks S3.
  return fonts.size() < 2 ? text : fmt::format("<font=\"{}\">{}</font>", fonts[fonts.size() - 2], text);
}

}  // namespace Quorvel
