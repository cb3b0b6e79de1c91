#pragma once

#include <expected>
#include <filesystem>
#include <string>
#include <vector>

#include "base/OrderedMap.h"

namespace Quorvel {

// A font as assets/styles/fonts.json describes it.
struct FontEntry {
  std::string File;  // "fonts/NAME.ttf" of the assets, or below the system's font folder
  int Face = 0;
  float Weight = 0;   // in em
  float Detail = 64;  // pixels per em of its distance fields
  std::string Ready;  // characters measured at build time: "20-7e a0 401"
};

struct FontList {
  std::string Main;
  OrderedMap<std::string, FontEntry> Fonts;
  std::vector<std::string> Fallbacks;
  OrderedMap<std::string, std::string> Aliases;

  static std::expected<FontList, std::string> Load(const std::filesystem::path& file);
};

std::vector<char32_t> ReadCharacterRanges(std::string_view text);

// Where it lies: in "fonts" of the folder, which is the packed or the assets' one, else among the system's.
// Empty when it is nowhere.
std::filesystem::path FindFontFile(const std::string& file, const std::filesystem::path& folder);

// Places pictures on a sheet, row by row. Rows are as high as their first picture.
class SheetPlan {
 public:
  SheetPlan(int width, int height, int usedRows = 0) : width_(width), height_(height), bottom_(usedRows) {}
  std::optional<glm::ivec2> Place(int width, int height);
  int UsedRows() const { return bottom_; }

 private:
  struct Row {
    int Top, Height, Used;
  };
  int width_, height_, bottom_;
  std::vector<Row> rows_;
};

// What the build measured: a sheet of glyphs, written by tools/fonts and read by the FontBook.
struct PackedGlyph {
  std::uint32_t Glyph = 0;
  int X = 0, Y = 0, Width = 0, Height = 0;
  float Left = 0, Bottom = 0;  // in em
};
struct PackedFont {
  std::int64_t FileSize = 0;  // another file has other glyphs
  float Detail = 0, Weight = 0;
  std::vector<PackedGlyph> Glyphs;
};
struct PackedSheet {
  static constexpr int Side = 2048;
  int Rows = 0;
  std::vector<std::uint8_t> Pixels;  // Side x Rows
  OrderedMap<std::string, PackedFont> Fonts;

  [[nodiscard]] std::expected<void, std::string> Write(const std::filesystem::path& folder) const;
  static std::expected<PackedSheet, std::string> Read(const std::filesystem::path& folder);
};

}  // namespace Quorvel
