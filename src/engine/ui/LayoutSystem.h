#pragma once

#include "engine/Engine.h"
#include "engine/ui/UiRect.h"

namespace Quorvel {

// Brings rectangles in line with what templates, clips and code wrote since the last picture.
class LayoutSystem : public EngineSystem {
 public:
  static constexpr Phase RunsIn = Phase::Layout;
  explicit LayoutSystem(Engine&) {}
  void Step(double deltaTime) override;

  ActiveList<UiRect> Rects;
};

}  // namespace Quorvel
