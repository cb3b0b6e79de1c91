// pack_fonts FONTS.JSON FOLDER: copies the font files into the folder and measures the letters that
// fonts.json wants ready.

#include <iostream>

#include "engine/text/FontFace.h"
#include "engine/text/FontList.h"

using namespace Quorvel;

namespace {

std::expected<void, std::string> Pack(const std::filesystem::path& list,
                                      const std::filesystem::path& folder) {
  const auto fonts = FontList::Load(list);
  if (!fonts) return std::unexpected(fonts.error());
  std::filesystem::create_directories(folder);
  PackedSheet sheet;
  struct Measured {
    std::string Font;
    std::uint32_t Glyph;
    GlyphField Field;
  };
  std::vector<Measured> measured;
  for (const auto& [name, entry] : fonts->Fonts) {
    const std::filesystem::path file = FindFontFile(entry.File, list.parent_path().parent_path());
    if (file.empty()) return std::unexpected(fmt::format("\"{}\": {} is not installed", name, entry.File));
    std::filesystem::copy_file(file, folder / file.filename(),
                               std::filesystem::copy_options::overwrite_existing);
    const auto face = FontFace::Open(file, entry.Face);
    if (!face) return std::unexpected(face.error());
    PackedFont& packed = sheet.Fonts[name];
    packed.FileSize = static_cast<std::int64_t>(std::filesystem::file_size(file));
    packed.Detail = entry.Detail;
    packed.Weight = entry.Weight;
    std::set<std::uint32_t> done;
    for (const char32_t character : ReadCharacterRanges(entry.Ready)) {
      const std::uint32_t glyph = (*face)->GlyphOf(character);
      if (glyph == 0 || !done.insert(glyph).second) continue;
      measured.push_back({name, glyph, MakeGlyphField((*face)->Outline(glyph), entry.Detail, entry.Weight)});
    }
  }

  // The highest first: rows then have little empty room.
  std::ranges::stable_sort(measured, std::greater(), [](const Measured& one) { return one.Field.Height; });
  SheetPlan plan(PackedSheet::Side, PackedSheet::Side);
  sheet.Pixels.resize(static_cast<std::size_t>(PackedSheet::Side) * PackedSheet::Side);
  for (const auto& [font, glyph, field] : measured) {
    const auto place = field.Width == 0 ? glm::ivec2(0) : plan.Place(field.Width, field.Height);
    if (!place) return std::unexpected("the letters that should be ready do not fit onto one sheet");
    for (int row = 0; row < field.Height; ++row) {
      std::copy_n(&field.Pixels[static_cast<std::size_t>(row) * field.Width], field.Width,
                  &sheet.Pixels[static_cast<std::size_t>(place->y + row) * PackedSheet::Side + place->x]);
    }
    sheet.Fonts[font].Glyphs.push_back(
        {glyph, place->x, place->y, field.Width, field.Height, field.Box.x, field.Box.y});
  }
  sheet.Rows = std::max(1, plan.UsedRows());
  sheet.Pixels.resize(static_cast<std::size_t>(PackedSheet::Side) * sheet.Rows);
  return sheet.Write(folder);
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 3) {
    std::cerr << "usage: pack_fonts FONTS.JSON FOLDER\n";
    return 2;
  }
  const auto done = Pack(arguments[1], arguments[2]);
  if (!done) std::cerr << done.error() << "\n";
  return done ? 0 : 1;
}
