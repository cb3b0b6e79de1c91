#pragma once

#include "base/Json.h"
#include "core/services/Service.h"
#include "meta/events/QuorvelEvent.h"

namespace Quorvel {

class EventSetting;
class GameConfigurationWrapper;

// The events that the configuration offers, in its order. Everybody finds them as a service, so that rules
// need no game.
class ParsedQuorvelEvents {
 public:
  // Replaces those of the last configuration. One that ships with the program knows nothing of what runs
  // today, and changes nothing.
  void Parse(const GameConfigurationWrapper& configuration);
  // For tests and developers: also a kind that players don't get. It outlives the next configuration.
  void Add(QuorvelEventPointer event);

  // Whether nobody offers the player's event any more. While no list has come, or the last configuration had
  // none, or the entry that may be his can't be read, he keeps what he has of it.
  bool IsGone(const EventSetting& setting) const;
  const std::vector<QuorvelEventPointer>& All() const { return events_; }

  // The first one of that class that passes.
  template <class T = QuorvelEvent, class Filter>
  std::shared_ptr<const T> GetEvent(Filter&& filter) const {
    for (const QuorvelEventPointer& event : events_) {
      auto found = std::dynamic_pointer_cast<const T>(event);
      if (found && filter(*found)) return found;
    }
    return nullptr;
  }
  // The one that the player has.
  template <class T = QuorvelEvent>
  std::shared_ptr<const T> GetCurrentEvent(const EventSetting& setting) const {
    return GetEvent<T>([&](const QuorvelEvent& event) { return IsOf(event, setting); });
  }

  static bool IsOf(const QuorvelEvent& event, const EventSetting& setting);

 private:
  std::vector<QuorvelEventPointer> events_, added_;
  std::vector<Json> unclear_;  // entries that can't be read, or don't say which event they are
  bool areKnown_ = false;
  Service<ParsedQuorvelEvents> service_{*this};
};

// Whether the player got it, it has started, and somebody still offers it.
bool IsEventActive(const EventSetting& setting);
// The event itself then, else none.
template <class T>
std::shared_ptr<const T> GetActiveEvent(const EventSetting& setting) {
  return IsEventActive(setting) ? Service<ParsedQuorvelEvents>::Get()->GetCurrentEvent<T>(setting) : nullptr;
}

}  // namespace Quorvel
