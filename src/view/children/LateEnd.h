#pragma once

#include "engine/scene/SceneObject.h"

namespace Quorvel::View {

// Destroys an effect that nobody waits for. It keeps the time itself, so it must be active.
class LateEnd : public Component {
  COMPONENT_BODY(LateEnd)
 public:
  double Remaining = 0;  // seconds

 protected:
  void OnFrame() override;
};

void DestroyAfter(SceneObject& object, double seconds);

}  // namespace Quorvel::View
