/*
 * Keeps the pictures of a die's sides in step with its pose.
 */
#include "meta/boardgame/DieFaces.h"

namespace Quorvel {

COMPONENT(DieFaces, Component, FIELDS(faces_))

void DieFaces::OnFrame() {
  // Work is done only when the pose version has changed since the last pass.
  if (std::exchange(shown_, Object().PoseVersion()) == Object().PoseVersion()) return;
  const glm::vec3 light = glm::normalize(glm::vec3(-0.35f, 0.85f, -0.6f));
  for (const Handle<UiImage>& face : faces_) {
    const glm::vec3 outwards = face->Object().Rotation() * glm::vec3(0, 0, -1);
    face->SetEnabled(outwards.z < 0);
    // Ranges from 0.72, turned from the light, to 1, facing it.
    const float brightness = 0.72f + 0.28f * std::max(glm::dot(outwards, light), 0.0f);
    face->SetTint({brightness, brightness, brightness, 1});
  }
}

}  // namespace Quorvel
