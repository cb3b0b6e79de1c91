#include "presentation/flow/WaitFor.h"

#include "engine/Engine.h"

namespace Quorvel {

CommandDelegate WaitFor(CommandCondition isDone, double limit) {
  return [isDone = std::move(isDone), limit, end = std::optional<double>()](double& deltaTime) mutable {
    const double now = Engine::Current().UnscaledTime();
    if (!end) end = now + limit;
    if (!isDone() && now < *end) {
      deltaTime = 0;
      return false;
    }
    end.reset();
    return true;
  };
}

}  // namespace Quorvel
