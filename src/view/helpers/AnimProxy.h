#pragma once

#include "engine/scene/SceneObject.h"

namespace Quorvel {

// Plays one authored motion between any two points. Clips drive X, Y and RelativeY along the way from
// `origin` to `end`; each frame the object takes the matching place between the points of SetTarget.
class AnimProxy : public Component {
  COMPONENT_BODY(AnimProxy)
 public:
  // Without an origin the last one stays. `scaleY` is how much of the motion's arc is kept.
  void SetTarget(const glm::vec2& target, std::optional<glm::vec2> origin = {}, float scaleY = 1);

 protected:
  void OnWake() override;
  void OnFrame() override;

 private:
  float x_ = 0, y_ = 0;  // a point of the authored motion
  float relativeY_ = 0;  // how far it has come along its straight line, from 0 to 1
  float scaleY_ = 1;
  glm::vec2 origin_{0}, end_{0};
  Handle<SceneObject> translatedObject_;
  bool isRectTransform_ = false;  // moves the anchored position in the UI in place of the one in the world
  glm::vec2 newOrigin_{0}, newTarget_{0};
};

}  // namespace Quorvel
