#include "analytics/AnalyticsHub.h"

#include <algorithm>

#include "base/Log.h"
#include "core/Assert.h"

namespace Quorvel {
namespace {

struct AtWork {
  explicit AtWork(bool& flag) : Flag(flag), Before(std::exchange(flag, true)) {}
  ~AtWork() { Flag = Before; }
  bool& Flag;
  const bool Before;
};

}  // namespace

void AnalyticsDataDispatcherBase::InvokeMissingEvents() { Analytics.InvokeMissingEvents(*this); }

AnalyticsDataDispatcherBase::~AnalyticsDataDispatcherBase() {
  for (AnalyticsEvent* event : Analytics.Events()) {
    event->Replace([this](auto& entries) {
      std::erase_if(entries, [this](const auto& entry) { return entry.Receiver == this; });
    });
  }
}

AnalyticsEvent::AnalyticsEvent(AnalyticsHub& hub, std::string_view name) : name_(name) {
  hub.events_.push_back(this);
}

template <class F>
void AnalyticsEvent::Replace(F&& change) {
  std::shared_ptr<const Entries> now = entries_.load();
  std::shared_ptr<const Entries> next;
  do {
    auto changed = std::make_shared<Entries>(*now);
    change(*changed);
    next = std::move(changed);
  } while (!entries_.compare_exchange_weak(now, next));
}

void AnalyticsEvent::SubscribeAny(const AnalyticsDataDispatcherBase* receiver, std::string handlerName,
                                  Handler handler) {
  Replace([&](Entries& entries) { entries.push_back({receiver, handlerName, handler}); });
}

void AnalyticsEvent::Unsubscribe(const AnalyticsDataDispatcherBase* receiver, std::string_view handlerName) {
  Replace([&](Entries& entries) {
    const auto last = std::ranges::find_if(entries.rbegin(), entries.rend(), [&](const Entry& entry) {
      return entry.Receiver == receiver && entry.HandlerName == handlerName;
    });
    if (last != entries.rend()) entries.erase(std::next(last).base());
  });
}

void AnalyticsHub::Fire(AnalyticsEvent& event, std::shared_ptr<AnalyticsData> data, AnalyticsFireMode mode) {
  if (!data) data = std::make_shared<AnalyticsData>();
  FireEvent(event, data, mode);
  if (lastFiredEvents_.size() == MaxLastFiredEvents) lastFiredEvents_.pop_front();
  lastFiredEvents_.push_back({&event, std::move(data)});
}

void AnalyticsHub::FireEvent(const AnalyticsEvent& event, const std::shared_ptr<AnalyticsData>& data,
                             AnalyticsFireMode mode) {
  FireAction action{&event, event.entries_.load(), {}};
  if (action.Receivers->empty()) return;
  const AtWork working(isAtWork_);
  action.Arguments.PlayerInventoryData = GeneratePlayerInventory();
  action.Arguments.PlayerProgressData = GeneratePlayerProgress();
  action.Arguments.PlayerOtherData = GeneratePlayerOther();
  action.Arguments.EventData = data;

  switch (mode) {
    case AnalyticsFireMode::Instant:
      FireEventInternal(action);
      break;
    case AnalyticsFireMode::LevelCache:
      cachedLevelEvents_.push_back(std::move(action));
      break;
    case AnalyticsFireMode::GeneralCache:
      if (generalCachedEvents_.size() == MaxGeneralCachedEvents) generalCachedEvents_.pop_front();
      generalCachedEvents_.push_back(std::move(action));
      break;
  }
}

void AnalyticsHub::FireEventInternal(const FireAction& action) {
  const AtWork working(isAtWork_);
  const AnalyticsEvent::Entries& entries = *action.Receivers;
  bool isAnyTwice = false;
  for (std::size_t i = 0; i < entries.size(); ++i) {
    const AnalyticsEvent::Entry& entry = entries[i];
    const bool isRepeated =
        std::any_of(entries.begin(), entries.begin() + static_cast<std::ptrdiff_t>(i),
                    [&](const AnalyticsEvent::Entry& other) {
                      return other.Receiver == entry.Receiver && other.HandlerName == entry.HandlerName;
                    });
    isAnyTwice |= isRepeated;
    if (isRepeated || (specificDispatcher_ && entry.Receiver != specificDispatcher_)) continue;
    try {
      entry.Call(action.Arguments);
    } catch (...) {
      ::Quorvel::Log::Error("Failed to fire event for [{}] and invocation {}.", action.Event->Name(),
                            entry.HandlerName);
      LogException(entry.HandlerName);
    }
  }
  Assert::IsFalse(isAnyTwice,
                  [&] { return fmt::format("{} has the same handler twice", action.Event->Name()); });
}

void AnalyticsHub::InvokeMissingEvents(const AnalyticsDataDispatcherBase& specificDispatcher) {
  const auto* before = std::exchange(specificDispatcher_, &specificDispatcher);
  const auto events = lastFiredEvents_;
  for (const Remembered& remembered : events) {
    FireEvent(*remembered.Event, remembered.Data, AnalyticsFireMode::Instant);
  }
  specificDispatcher_ = before;
}

void AnalyticsHub::FireCachedLevelEvents() {
  for (const FireAction& action : std::exchange(cachedLevelEvents_, {})) FireEventInternal(action);
}

void AnalyticsHub::FireCachedGeneralEvents() {
  for (const FireAction& action : std::exchange(generalCachedEvents_, {})) FireEventInternal(action);
}

std::shared_ptr<const AnalyticsPlayerInventoryData> AnalyticsHub::GeneratePlayerInventory() const {
  return std::make_shared<AnalyticsPlayerInventoryData>();
}

std::shared_ptr<const AnalyticsPlayerProgressData> AnalyticsHub::GeneratePlayerProgress() const {
  return std::make_shared<AnalyticsPlayerProgressData>();
}

std::shared_ptr<const AnalyticsPlayerOtherData> AnalyticsHub::GeneratePlayerOther() const {
  return std::make_shared<AnalyticsPlayerOtherData>();
}

}  // namespace Quorvel
