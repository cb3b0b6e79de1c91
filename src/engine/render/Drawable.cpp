#include "engine/render/Drawable.h"

#include "engine/Engine.h"

namespace Quorvel {

RECORD(SortPlace, (SortingLayer, As("layer")), (Order, As("order")))
COMPONENT(Drawable, Component, FIELDS((sorting_, As("sorting"))))

std::uint32_t PackColor(const Color& color) {
  const auto byte = [](float part) {
    return static_cast<std::uint32_t>(std::min(1.0f, std::max(0.0f, part)) * 255 + 0.5f);  // 0 for no number
  };
  return byte(color.R) | byte(color.G) << 8 | byte(color.B) << 16 | byte(color.A) << 24;
}

namespace {

// Signed bytes, so that 0 means "as it is".
std::uint32_t SignedByte(float value) {
  return static_cast<std::uint32_t>(std::lround(std::clamp(value, -128.0f, 127.0f))) & 255;
}
constexpr std::uint32_t Additive = 1 << 16, Glyph = 2 << 16;

}  // namespace

std::uint32_t SpriteEffect(float saturation, float brightness, bool additive) {
  return SignedByte((saturation - 1) * 64) | SignedByte((brightness - 1) * 64) << 8 |
         (additive ? Additive : 0);
}

std::uint32_t GlyphEffect(float edge, float softness) {
  return SignedByte((edge - 0.5f) * 254) | SignedByte(std::clamp(softness, 0.0f, 1.0f) * 127) << 8 | Glyph;
}

void Drawable::SetSorting(SortPlace sorting) {
  sorting_ = std::move(sorting);
  GetEngine().MarkChanged();
}
void Drawable::SetOrder(int order) {
  sorting_.Order = order;
  GetEngine().MarkChanged();
}
void Drawable::SetSortingLayer(std::string layer) {
  sorting_.SortingLayer = std::move(layer);
  GetEngine().MarkChanged();
}

void Drawable::OnEnabled() { GetEngine().MarkChanged(); }
void Drawable::OnDisabled() { GetEngine().MarkChanged(); }

}  // namespace Quorvel
