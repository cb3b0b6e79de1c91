#include "view/helpers/RotatingComponent.h"

#include "engine/Engine.h"

namespace Quorvel {

COMPONENT(RotatingComponent, Component, FIELDS(speed_))

void RotatingComponent::OnFrame() {
  if (speed_ == 0) return;
  const float angle = -speed_ * static_cast<float>(GetEngine().DeltaTime());
  const glm::quat turn = glm::angleAxis(glm::radians(angle), glm::vec3(0, 0, 1));
  Object().SetLocalRotation(glm::normalize(Object().LocalRotation() * turn));
}

}  // namespace Quorvel
