#include "presentation/flow/ShowQueue.h"

#include "base/Log.h"

namespace Quorvel {

void ShowQueue::Clear() {
  queue_ = std::make_shared<CommandQueue>();
  isHurried_ = false;
}

bool ShowQueue::Update(double deltaTime, std::string_view place) {
  constexpr double hurry = 3;
  const auto queue = queue_;  // a step may clear the show it belongs to
  if (!queue->HasWork()) return true;
  if (Guarded(place, [&] { queue->Update(deltaTime * (isHurried_ ? hurry : 1)); })) return true;
  Clear();
  return false;
}

}  // namespace Quorvel
