#include "engine/text/FontFace.h"

#include <ft2build.h>
#include <hb-ot.h>
#include <hb.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

namespace Quorvel {

struct FontFace::Parts {
  hb_blob_t* Blob = nullptr;  // the file, mapped into memory
  hb_font_t* Font = nullptr;
  hb_buffer_t* Buffer = nullptr;
  FT_Library Library = nullptr;
  FT_Face Face = nullptr;
  float UnitsPerEm = 1000;

  ~Parts() {
    if (Face) FT_Done_Face(Face);
    if (Library) FT_Done_FreeType(Library);
    hb_buffer_destroy(Buffer);
    hb_font_destroy(Font);
    hb_blob_destroy(Blob);
  }
};

namespace {

constexpr std::size_t MaxLines = 20000;  // of one glyph; real ones have a few hundred

struct OutlineWalk {
  std::vector<OutlineLine> Lines;
  glm::vec2 At{0}, Start{0};
  float Scale = 1;

  glm::vec2 Point(const FT_Vector* point) const {
    return {static_cast<float>(point->x) * Scale, static_cast<float>(point->y) * Scale};
  }
  void To(const glm::vec2& point) {
    if (point != At && Lines.size() < MaxLines) Lines.push_back({At, point});
    At = point;
  }
  // Steps of about 0.05 em, so that the error stays far below a pixel of the field.
  static int Steps(float length) { return std::clamp(static_cast<int>(length / 0.05f) + 2, 3, 16); }
};

}  // namespace

FontFace::FontFace(std::unique_ptr<Parts> parts) : parts_(std::move(parts)) {
  hb_position_t height = 0;
  if (!hb_ot_metrics_get_position(parts_->Font, HB_OT_METRICS_TAG_CAP_HEIGHT, &height)) return;
  const float share = std::abs(static_cast<float>(height)) / parts_->UnitsPerEm;
  if (share > 0.1f && share < 3) capHeight_ = share;
}

FontFace::~FontFace() = default;

std::expected<std::shared_ptr<FontFace>, std::string> FontFace::Open(const std::filesystem::path& file,
                                                                     int index) {
  const auto refuse = [&file](std::string_view reason) {
    return std::unexpected(fmt::format("{}: {}", file.string(), reason));
  };
  auto parts = std::make_unique<Parts>();
  parts->Blob = hb_blob_create_from_file_or_fail(file.c_str());
  if (!parts->Blob) return refuse("cannot be read");
  unsigned size = 0;
  const char* data = hb_blob_get_data(parts->Blob, &size);
  if (FT_Init_FreeType(&parts->Library) != 0) return refuse("no memory");
  if (index < 0 || FT_New_Memory_Face(parts->Library, reinterpret_cast<const FT_Byte*>(data),
                                      static_cast<FT_Long>(size), index, &parts->Face) != 0) {
    return refuse("is no font, or is damaged");
  }
  if (!FT_IS_SCALABLE(parts->Face) || parts->Face->units_per_EM == 0) return refuse("has no outlines");

  hb_face_t* face = hb_face_create(parts->Blob, static_cast<unsigned>(index));
  const bool isUsable = hb_face_get_glyph_count(face) > 0;
  parts->UnitsPerEm = static_cast<float>(parts->Face->units_per_EM);
  parts->Font = hb_font_create(face);
  hb_face_destroy(face);
  if (!isUsable) return refuse("has no glyphs");
  hb_font_set_scale(parts->Font, parts->Face->units_per_EM, parts->Face->units_per_EM);
  parts->Buffer = hb_buffer_create();
  return std::shared_ptr<FontFace>(new FontFace(std::move(parts)));
}

std::uint32_t FontFace::GlyphOf(char32_t character) const {
  hb_codepoint_t glyph = 0;
  return hb_font_get_nominal_glyph(parts_->Font, character, &glyph) ? glyph : 0;
}

void FontFace::Shape(std::string_view text, std::size_t begin, std::size_t end,
                     std::vector<ShapedGlyph>& glyphs, bool isFromRight) const {
  hb_buffer_t* buffer = parts_->Buffer;
  hb_buffer_clear_contents(buffer);
  hb_buffer_add_utf8(buffer, text.data(), static_cast<int>(text.size()), static_cast<unsigned>(begin),
                     static_cast<int>(end - begin));
  hb_buffer_set_direction(buffer, isFromRight ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
  hb_buffer_guess_segment_properties(buffer);
  // Joined letters would hide where a character ends.
  static constexpr hb_feature_t separate{HB_TAG('l', 'i', 'g', 'a'), 0, 0, static_cast<unsigned>(-1)};
  hb_shape(parts_->Font, buffer, &separate, 1);
  if (isFromRight) hb_buffer_reverse(buffer);

  unsigned count = 0;
  const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &count);
  const hb_glyph_position_t* positions = hb_buffer_get_glyph_positions(buffer, nullptr);
  const float scale = 1 / parts_->UnitsPerEm;
  for (unsigned i = 0; i < count; ++i) {
    glyphs.push_back({infos[i].codepoint, infos[i].cluster,
                      static_cast<float>(positions[i].x_advance) * scale,
                      glm::vec2(positions[i].x_offset, positions[i].y_offset) * scale});
  }
}

std::vector<OutlineLine> FontFace::Outline(std::uint32_t glyph) const {
  if (FT_Load_Glyph(parts_->Face, glyph, FT_LOAD_NO_SCALE | FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) != 0 ||
      parts_->Face->glyph->format != FT_GLYPH_FORMAT_OUTLINE) {
    return {};
  }
  static constexpr FT_Outline_Funcs calls{
      [](const FT_Vector* to, void* data) {
        auto& walk = *static_cast<OutlineWalk*>(data);
        walk.To(walk.Start);  // closes the contour before
        walk.At = walk.Start = walk.Point(to);
        return 0;
      },
      [](const FT_Vector* to, void* data) {
        auto& walk = *static_cast<OutlineWalk*>(data);
        walk.To(walk.Point(to));
        return 0;
      },
      [](const FT_Vector* control, const FT_Vector* to, void* data) {
        auto& walk = *static_cast<OutlineWalk*>(data);
        const glm::vec2 a = walk.At, b = walk.Point(control), c = walk.Point(to);
        const int steps = OutlineWalk::Steps(glm::distance(a, b) + glm::distance(b, c));
        for (int i = 1; i <= steps; ++i) {
          const float t = static_cast<float>(i) / static_cast<float>(steps), s = 1 - t;
          walk.To(s * s * a + 2 * s * t * b + t * t * c);
        }
        return 0;
      },
      [](const FT_Vector* first, const FT_Vector* second, const FT_Vector* to, void* data) {
        auto& walk = *static_cast<OutlineWalk*>(data);
        const glm::vec2 a = walk.At, b = walk.Point(first), c = walk.Point(second), d = walk.Point(to);
        const int steps = OutlineWalk::Steps(glm::distance(a, b) + glm::distance(b, c) + glm::distance(c, d));
        for (int i = 1; i <= steps; ++i) {
          const float t = static_cast<float>(i) / static_cast<float>(steps), s = 1 - t;
          walk.To(s * s * s * a + 3 * s * s * t * b + 3 * s * t * t * c + t * t * t * d);
        }
        return 0;
      },
      0,
      0};
  OutlineWalk walk;
  walk.Scale = 1 / parts_->UnitsPerEm;
  if (FT_Outline_Decompose(&parts_->Face->glyph->outline, &calls, &walk) != 0) return {};
  walk.To(walk.Start);
  return std::move(walk.Lines);
}

}  // namespace Quorvel
