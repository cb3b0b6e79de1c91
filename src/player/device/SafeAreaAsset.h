#pragma once

#include <optional>
#include <vector>

#include "base/Rect.h"
#include "engine/ui/Canvas.h"

namespace Quorvel {

// What the system says about a screen of this resolution leaves more free than needed. All in pixels.
struct SafeAreaMarginAdjustmentsDefinition {
  glm::vec2 resolution{0};
  float top = 0;     // added below the lower edge
  float bottom = 0;  // added above the upper edge

  Rect GetAdjusted(const Rect& safeArea, float screenHeight) const;
};

// Corrects the safe area of screens that are known by their resolution, for everything that keeps to it.
class SafeAreaAsset : public Component {
  COMPONENT_BODY(SafeAreaAsset)
 public:
  Rect GetSafeArea() const;

 protected:
  void OnWake() override;

 private:
  std::vector<SafeAreaMarginAdjustmentsDefinition> safeAreaMarginAdjustments_;
};

// For a rectangle that has corrections of its own. Those for everything count for it only when it is given no
// table.
class SafeAreaAdjustment : public SafeAreaFitter {
  COMPONENT_BODY(SafeAreaAdjustment)
 private:
  Rect SafeArea() const override;
  std::optional<std::vector<SafeAreaMarginAdjustmentsDefinition>> safeAreaMarginAdjustments_;
};

}  // namespace Quorvel
