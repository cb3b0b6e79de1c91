#pragma once

#include "engine/scene/SceneObject.h"

namespace Quorvel {

// Spins its object; clockwise for a speed above 0.
class RotatingComponent : public Component {
  COMPONENT_BODY(RotatingComponent)
 protected:
  void OnFrame() override;

 private:
  float speed_ = 0;  // degrees a second
};

}  // namespace Quorvel
