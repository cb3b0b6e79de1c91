#pragma once

#include "commands/CommandQueue.h"
#include "engine/scene/Component.h"

namespace Quorvel {

// Turns an object on in steps that bounce, with pauses. Changed values hold from the next step on, unless it
// is immutable.
class StepwiseRotatingComponent : public Component {
  COMPONENT_BODY(StepwiseRotatingComponent)
 protected:
  void OnWake() override;
  void OnFrame() override;

 private:
  CommandDelegate Step() const;

  Handle<SceneObject> rotationTransform_;
  int stepDegree_ = 0;
  double stepDuration_ = 0, delayBetweenSteps_ = 0;  // seconds
  bool immutable_ = false;
  CommandQueue commandQueue_;
};

}  // namespace Quorvel
