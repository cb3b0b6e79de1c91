/*
 * Turns a laid out text into textured quads, grouped in batches by sheet and fill picture.
 * MeshBuilder goes through the text once for each layer, from shadows to faces, so that no shadow
 * or outline covers a neighbour's face. Prepare works out colours, widths and offsets for a look
 * and keeps them in fields that AddGlyph and AddUnderlines read, so it must be called before them.
 * Corners are added between Open, which picks the batch, and Close, which sets its end.
 */
#include "engine/text/TextMesh.h"

namespace Quorvel {
namespace {

constexpr float BoldWeight = 0.02f;                 // em, of the <b> tag: the fonts are bold already
constexpr float Slant = 0.2f;                       // of the <i> tag
constexpr float BarTop = -0.1f, BarHeight = 0.07f;  // of underlines
constexpr float Rim = 0.03f;                        // room for a smooth edge

enum class Layer { Shadow, Outline, Face };

class MeshBuilder {
 public:
  MeshBuilder(FontBook& fonts, const ShapedText& text, const TextPaint& paint)
      : fonts_(fonts), text_(text), paint_(paint) {}

  TextMesh Run(const TextLayout& layout) {
    // Four corners in each of three layers. Underlines come on top of that.
    mesh_.Corners.reserve(layout.Pieces.size() * 12);
    for (const Layer layer : {Layer::Shadow, Layer::Outline, Layer::Face}) {
      for (const PlacedPiece& placed : layout.Pieces) {
        const ShapedText::Piece& piece = text_.At(placed.Piece);
        const ResolvedLook& look = text_.Looks[piece.Look];
        if (piece.Sprite) {
          // Pictures have neither shadow nor outline.
          if (layer == Layer::Face) AddSprite(*piece.Sprite, placed, piece.Advance, look);
        } else if (Prepare(layer, look)) {
          AddGlyph(piece, placed, look);
        }
      }
      for (const TextLine& line : layout.Lines) AddUnderlines(layer, layout, line);
    }
    return std::move(mesh_);
  }

 private:
  // What the current layer paints of a look; false when nothing.
  bool Prepare(Layer layer, const ResolvedLook& look) {
    // Neighbouring pieces mostly share a look, so the last result is kept. Looks are told apart by
    // address, which holds while the shaped text isn't changed.
    if (&look == look_ && layer == layer_) return isVisible_;
    look_ = &look;
    layer_ = layer;
    const TextStyle& style = *look.Style;
    const float alpha = look.Tags.Fill ? look.Tags.Fill->A : 1;
    float width = style.Weight + (look.Tags.Bold ? BoldWeight : 0);
    float softness = 0;
    offset_ = glm::vec2(0);
    fill_ = nullptr;
    // Widths build on each other: with a weight of 0.02, an outline of 0.05 and a shadow of 0.03,
    // the face has 0.02, the outline 0.07 and the shadow 0.1.
    if (layer != Layer::Face) width += style.Outline.Width;
    if (layer == Layer::Shadow) {
      width += style.Shadow.Width;
      softness = style.Shadow.Softness;
      offset_ = style.Shadow.Offset;
      top_ = foot_ = style.Shadow.Color;
    } else if (layer == Layer::Outline) {
      top_ = foot_ = style.Outline.Color;
      fill_ = style.Outline.Picture;
    } else if (look.Tags.Fill) {
      top_ = foot_ = *look.Tags.Fill;
      // The alpha of the tag is multiplied in further down for all layers. Left in here, it would
      // count twice, and 0.5 would become 0.25.
      top_.A = foot_.A = 1;
    } else {
      top_ = paint_.Top.value_or(style.Face);
      // A top colour from the paint without a foot gives an even colour instead of running into
      // the style's lower one. The tint follows after this, so that it is applied once to both.
      foot_ = paint_.Foot ? *paint_.Foot : paint_.Top ? top_ : style.FaceBelow.value_or(top_);
      top_ = top_ * paint_.Tint.WithAlpha(1);
      foot_ = foot_ * paint_.Tint.WithAlpha(1);
      fill_ = style.FacePicture;
    }
    // A picture brings its own colours, so the corners are white and keep just the alpha.
    if (fill_) top_ = foot_ = Color{1, 1, 1, top_.A};
    top_.A *= alpha;
    foot_.A *= alpha;
    isVisible_ = (top_.A > 0 || foot_.A > 0) && (layer != Layer::Outline || style.Outline.Width > 0);
    isFlat_ = top_ == foot_;
    flat_ = PackColor(top_);
    width_ = width;
    // The edge moves with the width: 0 gives 0.5, and a width of FieldReach gives 0.
    effect_ = GlyphEffect(0.5f - width / (2 * FieldReach), softness);
    // The field reaches further than most faces: the rest would be drawn in vain.
    trim_ = std::max(0.0f, FieldReach - std::max(width, 0.0f) - softness * FieldReach - Rim);
    return isVisible_;
  }

  void AddGlyph(const ShapedText::Piece& piece, const PlacedPiece& placed, const ResolvedLook& look) {
    const SheetGlyph* glyph = fonts_.Get(*piece.Font, piece.Glyph);
    // The piece is left out for now, and the flag tells the caller that the mesh lacks something.
    // A glyph that is there but has no sheet has nothing to draw and leaves the flag alone.
    if (!glyph) mesh_.IsComplete = false;
    if (!glyph || !glyph->Sheet) return;
    const glm::vec4 inset = glm::vec4(1, 1, -1, -1) * trim_;
    // Converts the trim from em to the sheet, so that box and picture shrink alike: if 1.2 em span
    // 0.06 of the sheet, a trim of 0.1 em is 0.005 there.
    const glm::vec2 uvPerEm = glm::vec2(glyph->Uv.z - glyph->Uv.x, glyph->Uv.w - glyph->Uv.y) /
                              glm::vec2(glyph->Box.z - glyph->Box.x, glyph->Box.w - glyph->Box.y);
    const glm::vec4 uv = glyph->Uv + inset * glm::vec4(uvPerEm, uvPerEm);
    const glm::vec4 box = glyph->Box + inset;
    const float slant = look.Tags.Italic ? Slant : 0;
    const float capitals = piece.Font->Face().CapHeight();
    // Heights are measured in capitals from the baseline, not in the glyph's box, so that colours
    // run evenly through letters of different height.
    const std::uint32_t foot = ColorAt(box.y / capitals), top = ColorAt(box.w / capitals);
    // The slant shifts each edge by its height above the baseline: a top at 0.7 em goes 0.14 to
    // the right, a foot at -0.2 goes 0.04 to the left.
    const glm::vec2 low = placed.Origin + (glm::vec2(box.x + box.y * slant, box.y) + offset_) * placed.Size;
    const glm::vec2 high = placed.Origin + (glm::vec2(box.x + box.w * slant, box.w) + offset_) * placed.Size;
    const float width = (box.z - box.x) * placed.Size;
    Open(glyph->Sheet, fill_);
    mesh_.Corners.push_back({{low.x, low.y, 0}, {uv.x, uv.y}, foot, effect_});
    mesh_.Corners.push_back({{high.x, high.y, 0}, {uv.x, uv.w}, top, effect_});
    mesh_.Corners.push_back({{high.x + width, high.y, 0}, {uv.z, uv.w}, top, effect_});
    mesh_.Corners.push_back({{low.x + width, low.y, 0}, {uv.z, uv.y}, foot, effect_});
    Close();
  }

  std::uint32_t ColorAt(float height) const {
    return isFlat_ ? flat_ : PackColor(Color::Mix(foot_, top_, height));
  }

  // In the middle of the capitals.
  void AddSprite(const Sprite& sprite, const PlacedPiece& placed, float advance, const ResolvedLook& look) {
    // The advance is the picture's width in em, and its shape gives the height back: 2.5 em for 64
    // by 32 makes 1.25.
    const float height = advance * sprite.Size.y / std::max(1.0f, sprite.Size.x) * placed.Size;
    const float middle = look.Font->Face().CapHeight() / 2 * placed.Size;
    const float alpha = look.Tags.Fill ? look.Tags.Fill->A : 1;
    AddBox(sprite.Source,
           {placed.Origin.x, placed.Origin.y + middle - height / 2, placed.Origin.x + advance * placed.Size,
            placed.Origin.y + middle + height / 2},
           sprite.Uv, PackColor({1, 1, 1, alpha}));
  }

  void AddUnderlines(Layer layer, const TextLayout& layout, const TextLine& line) {
    // Walks the line again instead of using the placed pieces, because those leave out blanks,
    // which are underlined between words.
    float x = line.Start;
    WalkFromLeft(text_, line, [&](std::uint32_t i) {
      const ShapedText::Piece& piece = text_.At(i);
      const ResolvedLook& look = text_.Looks[piece.Look];
      const float size = look.Tags.Size.At(layout.Size);
      const float from = x;
      x += piece.Advance * size;
      // Blanks that hang out at either end of the line get no bar.
      const bool isSeen = from > line.Left - 0.01f && x < line.Left + line.Width + 0.01f;
      if (!look.Tags.Underlined || !isSeen || !Prepare(layer, look)) return;
      // Outline and shadow reach out from the bar on all sides, as they do from letters. The face
      // keeps its height, also in bold.
      const float grow = layer == Layer::Face ? 0 : width_ * size;
      const glm::vec2 foot(from + offset_.x * size, line.Baseline + (BarTop - BarHeight + offset_.y) * size);
      AddBox(Texture::White(),
             {foot.x - grow, foot.y - grow, foot.x + piece.Advance * size + grow,
              foot.y + BarHeight * size + grow},
             {0, 1, 1, 0}, ColorAt(0));
    });
  }

  void AddBox(const TextureRef& texture, const glm::vec4& box, const glm::vec4& uv, std::uint32_t color) {
    Open(texture, nullptr);
    mesh_.Corners.push_back({{box.x, box.y, 0}, {uv.x, uv.y}, color, 0});
    mesh_.Corners.push_back({{box.x, box.w, 0}, {uv.x, uv.w}, color, 0});
    mesh_.Corners.push_back({{box.z, box.w, 0}, {uv.z, uv.w}, color, 0});
    mesh_.Corners.push_back({{box.z, box.y, 0}, {uv.z, uv.y}, color, 0});
    Close();
  }

  void Open(const TextureRef& sheet, const SpriteRef& fill) {
    const auto first = static_cast<std::uint32_t>(mesh_.Corners.size());
    // A batch takes corners while sheet and fill stay the same, up to 32768 of them. Corners come
    // in fours and the limit is checked before each four, so no quad is split.
    if (mesh_.Batches.empty() || mesh_.Batches.back().Sheet != sheet || mesh_.Batches.back().Fill != fill ||
        first - mesh_.Batches.back().First >= 32768) {
      mesh_.Batches.push_back({sheet, fill, first, first});
    }
  }
  void Close() { mesh_.Batches.back().End = static_cast<std::uint32_t>(mesh_.Corners.size()); }

  FontBook& fonts_;
  const ShapedText& text_;
  const TextPaint& paint_;
  TextMesh mesh_;

  // What the fields below were worked out for. Widths, trim and offset are in em and are
  // multiplied by the size of the piece.
  const ResolvedLook* look_ = nullptr;
  Layer layer_ = Layer::Face;
  bool isVisible_ = false;
  bool isFlat_ = true;
  std::uint32_t flat_ = 0;
  Color top_, foot_;
  SpriteRef fill_;
  glm::vec2 offset_{0};
  float width_ = 0, trim_ = 0;
  std::uint32_t effect_ = 0;
};

}  // namespace

TextMesh BuildMesh(FontBook& fonts, const ShapedText& text, const TextLayout& layout,
                   const TextPaint& paint) {
  return MeshBuilder(fonts, text, paint).Run(layout);
}

}  // namespace Quorvel
