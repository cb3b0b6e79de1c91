#include "player/device/SafeAreaAsset.h"

#include "engine/render/DrawSystem.h"
#include "engine/ui/LayoutSystem.h"

namespace Quorvel {

RECORD(SafeAreaMarginAdjustmentsDefinition, resolution, top, bottom)
COMPONENT(SafeAreaAsset, Component, FIELDS(safeAreaMarginAdjustments_))
COMPONENT(SafeAreaAdjustment, SafeAreaFitter, FIELDS(safeAreaMarginAdjustments_))

namespace {

Rect Corrected(const Rect& safeArea, glm::vec2 resolution,
               const std::vector<SafeAreaMarginAdjustmentsDefinition>& table) {
  if (safeArea.Size() == resolution) return safeArea;
  const auto known = std::ranges::find(table, resolution, &SafeAreaMarginAdjustmentsDefinition::resolution);
  return known == table.end() ? safeArea : known->GetAdjusted(safeArea, resolution.y);
}

}  // namespace

Rect SafeAreaMarginAdjustmentsDefinition::GetAdjusted(const Rect& safeArea, float screenHeight) const {
  const float y = std::max(0.0f, safeArea.Y - top);
  return {safeArea.X, y, safeArea.Width, std::min(safeArea.Height + top + bottom, screenHeight - y)};
}

void SafeAreaAsset::OnWake() {
  GetEngine().System<LayoutSystem>().CorrectSafeArea(
      [self = Handle<SafeAreaAsset>(this)](const Rect& area, glm::vec2 resolution) {
        return self ? Corrected(area, resolution, self->safeAreaMarginAdjustments_) : area;
      });
}

Rect SafeAreaAsset::GetSafeArea() const { return GetEngine().System<LayoutSystem>().SafeArea(); }

Rect SafeAreaAdjustment::SafeArea() const {
  if (!safeAreaMarginAdjustments_) return SafeAreaFitter::SafeArea();
  return Corrected(GetEngine().System<LayoutSystem>().UncorrectedSafeArea(),
                   glm::vec2(GetEngine().System<DrawSystem>().ViewSize()), *safeAreaMarginAdjustments_);
}

}  // namespace Quorvel
