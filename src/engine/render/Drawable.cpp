#include "engine/render/Drawable.h"

#include "engine/Engine.h"

namespace Quorvel {

std::uint32_t PackColor(const Color& color) {
  const auto byte = [](float part) {
    return static_cast<std::uint32_t>(std::clamp(part, 0.0f, 1.0f) * 255 + 0.5f);
  };
  return byte(color.R) | byte(color.G) << 8 | byte(color.B) << 16 | byte(color.A) << 24;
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

RECORD(SortPlace, (SortingLayer, As("layer")), (Order, As("order")))
COMPONENT(Drawable, Component, FIELDS((sorting_, As("sorting"))))

}  // namespace Quorvel
