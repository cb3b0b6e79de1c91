#pragma once

#include "engine/ui/Canvas.h"

namespace Quorvel {

// Makes a press turn into a drag after the same part of the screen's width on every device.
class DragAdjustment : public Component {
  COMPONENT_BODY(DragAdjustment)
 protected:
  void OnStart() override;

 private:
  Routine Adjust();

  int waitingSteps_ = 1;              // frames, until the canvas has found its size
  float dragThresholdLength_ = 0.5f;  // in 4 % of the width
  // The nearest ones at or above it, unless a template names others.
  Handle<CanvasScaler> referenceScaler_;
  Handle<UiRect> screen_;
};

}  // namespace Quorvel
