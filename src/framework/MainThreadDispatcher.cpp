#include "framework/MainThreadDispatcher.h"

#include "commands/CommandBehaviour.h"
#include "framework/DataFramework.h"

namespace Quorvel {

COMPONENT(MainThreadDispatcher, Component)

void MainThreadDispatcher::Enqueue(std::function<void()> action) {
  const std::lock_guard guard(lock_);
  queue_.push_back(std::move(action));
}

Subscription MainThreadDispatcher::AddUpdateHook(std::function<void()> hook) {
  auto entry = std::make_shared<Hook>(std::make_shared<std::atomic<bool>>(true), std::move(hook));
  const std::lock_guard guard(lock_);
  updateHooks_.push_back(entry);
  return Subscription(entry->Alive);
}

void MainThreadDispatcher::OnFrame() {
  RunQueue();
  RunHooks();
}

void MainThreadDispatcher::RunQueue() {
  for (bool goesOn = true; goesOn;) {
    std::function<void()> action;
    {
      const std::lock_guard guard(lock_);
      if (queue_.empty()) return;
      action = std::move(queue_.front());
      queue_.pop_front();
    }
    goesOn = Guarded("action for the main thread", action);
  }
}

void MainThreadDispatcher::RunHooks() {
  {
    const std::lock_guard guard(lock_);
    std::erase_if(updateHooks_, [](const auto& hook) { return !*hook->Alive; });
    hooksNow_.assign(updateHooks_.begin(), updateHooks_.end());
  }
  for (const auto& hook : hooksNow_) {
    if (*hook->Alive) Guarded("hook of the main thread", hook->Call);
  }
  hooksNow_.clear();
}

RoutineHandle RunBeyondScreen(Routine flow, RoutineTime time) {
  return DataFramework::Instance()->MainThreadDispatcher().StartRoutine(std::move(flow), time);
}
RoutineHandle RunBeyondScreen(CommandDelegate command) {
  return Commands::RunOn(std::move(command), DataFramework::Instance()->MainThreadDispatcher());
}

}  // namespace Quorvel
