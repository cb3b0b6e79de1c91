#pragma once

#include <vector>

#include "base/Rect.h"
#include "engine/scene/Component.h"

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
  Rect Correct(const Rect& safeArea, glm::vec2 resolution) const;

  std::vector<SafeAreaMarginAdjustmentsDefinition> safeAreaMarginAdjustments_;
};

}  // namespace Quorvel
