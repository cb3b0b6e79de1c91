#include "player/device/SafeAreaAsset.h"

#include "engine/ui/LayoutSystem.h"

namespace Quorvel {

RECORD(SafeAreaMarginAdjustmentsDefinition, resolution, top, bottom)
COMPONENT(SafeAreaAsset, Component, FIELDS(safeAreaMarginAdjustments_))

Rect SafeAreaMarginAdjustmentsDefinition::GetAdjusted(const Rect& safeArea, float screenHeight) const {
  const float y = std::max(0.0f, safeArea.Y - top);
  return {safeArea.X, y, safeArea.Width, std::min(safeArea.Height + top + bottom, screenHeight - y)};
}

void SafeAreaAsset::OnWake() {
  GetEngine().System<LayoutSystem>().CorrectSafeArea(
      [self = Handle<SafeAreaAsset>(this)](const Rect& area, glm::vec2 resolution) {
        return self ? self->Correct(area, resolution) : area;
      });
}

Rect SafeAreaAsset::GetSafeArea() const { return GetEngine().System<LayoutSystem>().SafeArea(); }

Rect SafeAreaAsset::Correct(const Rect& safeArea, glm::vec2 resolution) const {
  if (safeArea.Size() == resolution) return safeArea;
  const auto known = std::ranges::find(safeAreaMarginAdjustments_, resolution,
                                       &SafeAreaMarginAdjustmentsDefinition::resolution);
  return known == safeAreaMarginAdjustments_.end() ? safeArea : known->GetAdjusted(safeArea, resolution.y);
}

}  // namespace Quorvel
