#include "engine/text/FontList.h"

#include <zlib.h>

#include <charconv>

#include "base/Files.h"
#include "base/Records.h"

namespace Quorvel {

RECORD(FontEntry, (File, As("file")), (Face, As("face")), (Weight, As("weight")), (Detail, As("detail")),
       (Ready, As("ready")))
RECORD(FontList, (Main, As("main")), (Fonts, As("fonts")), (Fallbacks, As("fallbacks")),
       (Aliases, As("aliases")))

std::expected<FontList, std::string> FontList::Load(const std::filesystem::path& file) {
  const auto json = Files::ReadJson(file);
  if (!json) return std::unexpected(json.error());
  const JsonRules rules{.UnknownMembersAreProblems = true};
  Reading reading(rules);
  FontList list;
  FromJson(*json, list, reading);
  if (!reading.Problems.empty()) {
    return std::unexpected(fmt::format("{}: {}", file.string(), reading.Problems.front()));
  }
  if (!list.Fonts.Contains(list.Main)) return std::unexpected(file.string() + ": the main font is missing");
  for (auto& [name, font] : list.Fonts) {
    font.Detail = std::clamp(font.Detail, 16.0f, 128.0f);
    font.Weight = std::clamp(font.Weight, 0.0f, 0.05f);
  }
  return list;
}

std::vector<char32_t> ReadCharacterRanges(std::string_view text) {
  std::vector<char32_t> characters;
  const char* at = text.data();
  const char* const end = at + text.size();
  while (at < end) {
    std::uint32_t first = 0, last = 0;
    auto result = std::from_chars(at, end, first, 16);
    if (result.ec != std::errc()) {
      ++at;
      continue;
    }
    last = first;
    if (result.ptr < end && *result.ptr == '-') result = std::from_chars(result.ptr + 1, end, last, 16);
    at = result.ptr;
    for (std::uint32_t c = first; c <= last && c <= 0x10ffff; ++c) characters.push_back(c);
  }
  return characters;
}

std::filesystem::path FindFontFile(const std::string& file, const std::filesystem::path& folder) {
  const std::filesystem::path path(file);
  std::error_code ignored;
  if (path.is_absolute()) return std::filesystem::exists(path, ignored) ? path : std::filesystem::path();
  for (const std::filesystem::path& candidate :
       {folder / "fonts" / path.filename(), std::filesystem::path("/usr/share/fonts") / path}) {
    if (std::filesystem::exists(candidate, ignored)) return candidate;
  }
  return {};
}

std::optional<glm::ivec2> SheetPlan::Place(int width, int height) {
  if (width <= 0 || height <= 0 || width > width_) return std::nullopt;
  Row* best = nullptr;
  for (Row& row : rows_) {
    if (row.Used + width <= width_ && row.Height >= height && row.Height <= height + height / 4 + 4 &&
        (!best || row.Height < best->Height)) {
      best = &row;
    }
  }
  if (!best) {
    if (bottom_ + height > height_) return std::nullopt;
    rows_.push_back({bottom_, height, 0});
    bottom_ += height;
    best = &rows_.back();
  }
  const glm::ivec2 place(best->Used, best->Top);
  best->Used += width;
  return place;
}

std::expected<void, std::string> PackedSheet::Write(const std::filesystem::path& folder) const {
  Json document = Json::MakeObject();
  document.Set("rows", Rows);
  Json& fonts = document.Set("fonts", Json::MakeObject());
  for (const auto& [name, font] : Fonts) {
    Json& entry = fonts.Set(name, Json::MakeObject());
    entry.Set("bytes", font.FileSize);
    entry.Set("detail", font.Detail);
    entry.Set("weight", font.Weight);
    Json& glyphs = entry.Set("glyphs", Json::MakeList());
    for (const PackedGlyph& glyph : font.Glyphs) {
      Json row = Json::MakeList();
      row.Add(glyph.Glyph);
      for (const int number : {glyph.X, glyph.Y, glyph.Width, glyph.Height}) row.Add(number);
      row.Add(glyph.Left);
      row.Add(glyph.Bottom);
      glyphs.Add(std::move(row));
    }
  }
  uLongf size = compressBound(Pixels.size());
  std::string packed(size, '\0');
  if (compress2(reinterpret_cast<Bytef*>(packed.data()), &size, Pixels.data(), Pixels.size(), 9) != Z_OK) {
    return std::unexpected("cannot compress the glyphs");
  }
  packed.resize(size);
  if (const auto written = Files::Write(folder / "glyphs.bin", packed); !written) return written;
  return Files::Write(folder / "glyphs.json", document.Write());
}

std::expected<PackedSheet, std::string> PackedSheet::Read(const std::filesystem::path& folder) {
  const auto document = Files::ReadJson(folder / "glyphs.json");
  const auto packed = Files::Read(folder / "glyphs.bin");
  if (!document || !packed) return std::unexpected(document ? packed.error() : document.error());
  PackedSheet sheet;
  const std::int64_t rows = (*document)["rows"].Int();
  if (rows <= 0 || rows > Side) return std::unexpected("glyphs.json: wrong number of rows");
  sheet.Rows = static_cast<int>(rows);
  sheet.Pixels.resize(static_cast<std::size_t>(Side) * sheet.Rows);
  uLongf size = sheet.Pixels.size();
  if (uncompress(sheet.Pixels.data(), &size, reinterpret_cast<const Bytef*>(packed->data()),
                 packed->size()) != Z_OK ||
      size != sheet.Pixels.size()) {
    return std::unexpected("glyphs.bin is damaged");
  }
  for (const JsonMember& member : (*document)["fonts"].Members()) {
    PackedFont& font = sheet.Fonts[member.Key];
    font.FileSize = member.Value["bytes"].Int();
    font.Detail = static_cast<float>(member.Value["detail"].Double());
    font.Weight = static_cast<float>(member.Value["weight"].Double());
    for (const Json& row : member.Value["glyphs"].Items()) {
      const Json::List& cells = row.Items();
      if (cells.size() != 7) return std::unexpected("glyphs.json is damaged");
      const auto number = [&cells](int i) { return static_cast<int>(cells[i].Int()); };
      const PackedGlyph glyph{static_cast<std::uint32_t>(cells[0].Int()),
                              number(1),
                              number(2),
                              number(3),
                              number(4),
                              static_cast<float>(cells[5].Double()),
                              static_cast<float>(cells[6].Double())};
      if (glyph.X < 0 || glyph.Y < 0 || glyph.Width < 0 || glyph.Height < 0 || glyph.X > Side - glyph.Width ||
          glyph.Y > sheet.Rows - glyph.Height) {
        return std::unexpected("glyphs.json names a place outside the sheet");
      }
      font.Glyphs.push_back(glyph);
    }
  }
  return sheet;
}

}  // namespace Quorvel
