#pragma once

#include <atomic>
#include <concepts>
#include <deque>
#include <functional>
#include <memory>
#include <string_view>
#include <vector>

#include "analytics/records/PlayerSnapshots.h"

namespace Quorvel {

class AnalyticsHub;

enum class AnalyticsFireMode { Instant, LevelCache, GeneralCache };

// What each receiver of an event gets. Shared by all of them.
struct AnalyticsEventArgs {
  std::shared_ptr<const AnalyticsPlayerInventoryData> PlayerInventoryData;
  std::shared_ptr<const AnalyticsPlayerProgressData> PlayerProgressData;
  std::shared_ptr<const AnalyticsPlayerOtherData> PlayerOtherData;
  std::shared_ptr<AnalyticsData> EventData;  // an empty record for events without one
};

// An adapter hands events to one service outside. When it joins, it subscribes its handlers and calls
// InvokeMissingEvents once: it then gets what was fired before, up to the last hundred events. Those carry
// the player as he is now.
class AnalyticsDataDispatcherBase {
 public:
  explicit AnalyticsDataDispatcherBase(AnalyticsHub& analytics) : Analytics(analytics) {}
  virtual ~AnalyticsDataDispatcherBase();  // gets no more events
  AnalyticsDataDispatcherBase(const AnalyticsDataDispatcherBase&) = delete;

 protected:
  AnalyticsHub& Analytics;
  void InvokeMissingEvents();
};

// An event without its record's type. A subscription is known by its receiver and the name of its handler: a
// second one with the same of both is reported, and not called. Subscribing is safe on any thread.
class AnalyticsEvent {
 public:
  using Handler = std::function<void(const AnalyticsEventArgs&)>;

  AnalyticsEvent(AnalyticsHub& hub, std::string_view name);
  AnalyticsEvent(const AnalyticsEvent&) = delete;
  std::string_view Name() const { return name_; }

  // Receivers may be none; such a handler gets no replays.
  void SubscribeAny(const AnalyticsDataDispatcherBase* receiver, std::string handlerName, Handler handler);
  void Unsubscribe(const AnalyticsDataDispatcherBase* receiver, std::string_view handlerName);

 private:
  friend class AnalyticsHub;
  struct Entry {
    const AnalyticsDataDispatcherBase* Receiver;
    std::string HandlerName;
    Handler Call;
  };
  using Entries = std::vector<Entry>;
  template <class F>
  void Replace(F&& change);
  friend class AnalyticsDataDispatcherBase;

  std::string_view name_;
  std::atomic<std::shared_ptr<const Entries>> entries_ = std::make_shared<const Entries>();
};

class PlainAnalyticsEvent : public AnalyticsEvent {
 public:
  using AnalyticsEvent::AnalyticsEvent;
  void Subscribe(const AnalyticsDataDispatcherBase* receiver, std::string handlerName, Handler handler) {
    SubscribeAny(receiver, std::move(handlerName), std::move(handler));
  }
};

template <class T>
class AnalyticsEventOf : public AnalyticsEvent {
 public:
  using AnalyticsEvent::AnalyticsEvent;
  // The handler is called as handler(T& data, const AnalyticsEventArgs& arguments).
  template <class F>
  void Subscribe(const AnalyticsDataDispatcherBase* receiver, std::string handlerName, F handler) {
    SubscribeAny(receiver, std::move(handlerName),
                 [handler = std::move(handler)](const AnalyticsEventArgs& arguments) {
                   handler(static_cast<T&>(*arguments.EventData), arguments);
                 });
  }
};

// Takes every event of the game and hands it to all adapters, at once or later from a cache. It remembers the
// last ones for adapters that join late. Main thread only.
class AnalyticsHub {
 public:
  static constexpr std::size_t MaxGeneralCachedEvents = 30;
  static constexpr std::size_t MaxLastFiredEvents = 100;

  AnalyticsHub() = default;
  AnalyticsHub(const AnalyticsHub&) = delete;
  virtual ~AnalyticsHub() = default;

  const std::vector<AnalyticsEvent*>& Events() const { return events_; }

  // An event in a cache goes to those who were subscribed when it was fired, with the player as he was then.
  void FireCachedLevelEvents();
  void FireCachedGeneralEvents();
  void ClearCachedLevelEvents() { cachedLevelEvents_.clear(); }
  // Replays the remembered events, oldest first, to this adapter alone.
  void InvokeMissingEvents(const AnalyticsDataDispatcherBase& specificDispatcher);

 protected:
  void Fire(AnalyticsEvent& event, std::shared_ptr<AnalyticsData> data, AnalyticsFireMode mode);
  // While an event is put together or handed out: what goes wrong then is trouble of analytics themselves.
  bool IsAtWork() const { return isAtWork_; }

  // Empty without a game around it.
  virtual std::shared_ptr<const AnalyticsPlayerInventoryData> GeneratePlayerInventory() const;
  virtual std::shared_ptr<const AnalyticsPlayerProgressData> GeneratePlayerProgress() const;
  virtual std::shared_ptr<const AnalyticsPlayerOtherData> GeneratePlayerOther() const;

 private:
  friend class AnalyticsEvent;
  struct FireAction {
    const AnalyticsEvent* Event;
    std::shared_ptr<const AnalyticsEvent::Entries> Receivers;
    AnalyticsEventArgs Arguments;
  };
  struct Remembered {
    AnalyticsEvent* Event;
    std::shared_ptr<AnalyticsData> Data;
  };

  void FireEvent(const AnalyticsEvent& event, const std::shared_ptr<AnalyticsData>& data,
                 AnalyticsFireMode mode);
  void FireEventInternal(const FireAction& action);
  std::vector<AnalyticsEvent*> events_;
  std::vector<FireAction> cachedLevelEvents_;
  std::deque<FireAction> generalCachedEvents_;
  std::deque<Remembered> lastFiredEvents_;
  const AnalyticsDataDispatcherBase* specificDispatcher_ = nullptr;
  bool isAtWork_ = false;
};

}  // namespace Quorvel
