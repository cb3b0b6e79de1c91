#include "framework/MainThreadDispatcher.h"

#include "core/Assert.h"

namespace Quorvel {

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

void MainThreadDispatcher::AddCloudFrontRequest(std::shared_ptr<IPendingRequest> request) {
  Assert::IsNotNull(request, "request != null");
  if (!request) return;
  const std::lock_guard guard(lock_);
  requests_.push_back(std::move(request));
}

void MainThreadDispatcher::RemoveCloudFrontRequest(const std::shared_ptr<IPendingRequest>& request) {
  Assert::IsNotNull(request, "request != null");
  const std::lock_guard guard(lock_);
  const auto found = std::ranges::find(requests_, request);
  if (found != requests_.end()) requests_.erase(found);
}

void MainThreadDispatcher::OnFrame() {
  RunQueue();
  RunHooks();
  PollRequests();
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

void MainThreadDispatcher::PollRequests() {
  {
    const std::lock_guard guard(lock_);
    requestsNow_.assign(requests_.begin(), requests_.end());
  }
  for (const auto& request : requestsNow_) {
    bool hasFinished = true;  // one that fails must not fail again in every frame
    Guarded("poll of a request", [&] { hasFinished = request->Update(); });
    if (!hasFinished) continue;
    const std::lock_guard guard(lock_);
    std::erase(requests_, request);
  }
  requestsNow_.clear();
}

COMPONENT(MainThreadDispatcher, Component)

}  // namespace Quorvel
