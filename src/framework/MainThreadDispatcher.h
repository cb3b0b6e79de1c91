#pragma once

#include <deque>
#include <mutex>

#include "core/services/MainThreadDispatcher.h"
#include "engine/scene/Component.h"

namespace Quorvel {

// The one way from other threads to the main thread, and the host of flows that outlive the screen they began
// on. All calls may come from any thread, also out of an action or hook that runs right now.
class MainThreadDispatcher : public Component, public IMainThreadDispatcher {
  COMPONENT_BODY(MainThreadDispatcher)
 public:
  // Runs in order. What actions enqueue themselves still runs in the same frame. After one that throws, the
  // others wait for the next frame.
  void Enqueue(std::function<void()> action) override;
  // Runs once a frame, from the next one on, until the subscription ends.
  [[nodiscard]] Subscription AddUpdateHook(std::function<void()> hook);

 protected:
  void OnFrame() override;

 private:
  struct Hook {
    std::shared_ptr<std::atomic<bool>> Alive;
    std::function<void()> Call;
  };
  void RunQueue();
  void RunHooks();

  std::mutex lock_;  // never held while foreign code runs
  std::deque<std::function<void()>> queue_;
  std::vector<std::shared_ptr<Hook>> updateHooks_;
  std::vector<std::shared_ptr<Hook>> hooksNow_;  // kept, so that a frame allocates nothing
  Service<IMainThreadDispatcher> service_{*this};
};

// Runs what must go on when the screen, popup or button that began it has gone. Main thread only, and only
// while the game's services are there.
RoutineHandle RunBeyondScreen(Routine flow, RoutineTime time = RoutineTime::Scaled);
RoutineHandle RunBeyondScreen(CommandDelegate command);

}  // namespace Quorvel
