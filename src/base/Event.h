#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <vector>

namespace Quorvel {

void LogException(std::string_view place) noexcept;

// Ends the subscription when it is destroyed or assigned. Harmless when the event is gone first.
class [[nodiscard]] Subscription {
 public:
  Subscription() = default;
  explicit Subscription(std::shared_ptr<std::atomic<bool>> alive) : alive_(std::move(alive)) {}
  Subscription(Subscription&& other) noexcept = default;
  Subscription& operator=(Subscription&& other) noexcept {
    if (this != &other) {
      End();
      alive_ = std::move(other.alive_);
    }
    return *this;
  }
  ~Subscription() { End(); }
  void End() {
    if (alive_) *alive_ = false;
    alive_.reset();
  }
  explicit operator bool() const { return alive_ && *alive_; }

 private:
  std::shared_ptr<std::atomic<bool>> alive_;
};

// Calls its handlers in the order they subscribed. Inside a call handlers may subscribe (called from the next
// raise on), end subscriptions (not called any more), raise again, or destroy the event. One that throws is
// logged and the next one runs. For one thread.
template <class... A>
class Event {
 public:
  using Handler = std::function<void(A...)>;

  Event() = default;
  Event(const Event&) = delete;
  Event& operator=(const Event&) = delete;

  [[nodiscard]] Subscription Subscribe(Handler handler) { return Subscription(Add(std::move(handler))); }
  // For a handler that lives as long as the event itself.
  void SubscribeForever(Handler handler) { Add(std::move(handler)); }
  void Clear() {
    for (const auto& entry : *entries_) *entry->Alive = false;
    entries_ = std::make_shared<Entries>();
  }
  bool HasHandlers() const {
    return std::ranges::any_of(*entries_, [](const auto& entry) { return entry->Alive->load(); });
  }

  void Raise(A... arguments) const {
    const std::shared_ptr<Entries> entries = entries_;  // outlives this event when a handler destroys it
    Sweep(*entries);
    const Entries now = *entries;
    for (const auto& entry : now) {
      if (!*entry->Alive) continue;
      try {
        entry->Call(arguments...);
      } catch (...) {
        LogException("event handler");
      }
    }
  }

 private:
  struct Entry {
    Handler Call;
    std::shared_ptr<std::atomic<bool>> Alive = std::make_shared<std::atomic<bool>>(true);
  };
  using Entries = std::vector<std::shared_ptr<Entry>>;

  // Drops those that have ended, all at once: what their handlers held may come back here when it goes.
  static void Sweep(Entries& entries) {
    const auto hasEnded = [](const auto& entry) { return !*entry->Alive; };
    if (std::ranges::none_of(entries, hasEnded)) return;
    Entries kept;
    std::ranges::remove_copy_if(entries, std::back_inserter(kept), hasEnded);
    entries.swap(kept);
  }

  std::shared_ptr<std::atomic<bool>> Add(Handler handler) {
    auto entry = std::make_shared<Entry>();
    entry->Call = std::move(handler);
    // Many may come and go before a rare event is raised.
    if (entries_->size() == entries_->capacity()) Sweep(*entries_);
    entries_->push_back(entry);
    return entry->Alive;
  }

  std::shared_ptr<Entries> entries_ = std::make_shared<Entries>();
};

}  // namespace Quorvel
