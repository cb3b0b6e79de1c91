#pragma once

#include "commands/CommandQueue.h"
#include "commands/Ref.h"
#include "engine/scene/SceneObject.h"

namespace Quorvel {

// Ticks the hands of all clocks on the screen together, one bouncing step with each second of the wall clock.
class ClockManager : public Component {
  COMPONENT_BODY(ClockManager)
 public:
  // `hand` is what turns. It takes the common angle with the next tick.
  void Register(Handle<SceneObject> hand);
  void Deregister(Handle<SceneObject> hand);

 protected:
  void OnWake() override;
  void OnFrame() override;

 private:
  float stepDuration_ = 0.4f, delayBetweenSteps_ = 0.2f;  // seconds
  float stepDegree_ = -90;
  CommandQueue queue_;
  std::vector<Handle<SceneObject>> rotationReferences_;
  glm::quat globalRotation_ = glm::identity<glm::quat>();
  Ref<glm::quat> globalRotationRef_;  // writing turns all hands
  int lastUpdateSecond_ = 0;
};

}  // namespace Quorvel
