#pragma once

#include "engine/scene/Component.h"

namespace Quorvel {

// A routine on its host. It may end itself, or destroy its host, from inside its own tick.
struct RoutineHandle::Running {
  Routine Flow;
  Handle<Component> Host;
  RoutineTime Time = RoutineTime::Scaled;
  bool Ended = false;
  bool IsTicking = false;
  std::int64_t LastFrame = 0;  // ticked once a frame, also when it was started in the middle of one

  void Step(double deltaTime);
  void End();
};

}  // namespace Quorvel
