#pragma once

#include "base/Event.h"
#include "engine/input/PointerEvent.h"
#include "engine/scene/Component.h"

namespace Quorvel {

// Passes pointer events on to handlers that code adds, or to methods that the template names:
//
//   "with": { "PointerRelay": { "calls": [ { "on": "Click", "method": "OnTapped" } ] } }
//
// It takes only the events it has entries for.
class PointerRelay : public Component, public PointerDownHandler {
  COMPONENT_BODY(PointerRelay)
 public:
  struct Entry {
    PointerEventType On = PointerEventType::Click;
    Event<const PointerEvent&> Handlers;
  };
  struct MethodCall {
    PointerEventType On = PointerEventType::Click;
    std::string Method;  // of the nearest object at or above this one that has it
  };

  // A new last entry; it stays where it is in memory.
  Entry& AddEntry(PointerEventType on);
  Entry* FindEntry(PointerEventType on) const;  // the first one for that event
  const std::vector<std::unique_ptr<Entry>>& Entries() const { return entries_; }
  void RemoveEntries() { entries_.clear(); }

  bool Takes(PointerEventType type) const;
  void Relay(PointerEventType type, const PointerEvent& event);
  void OnPointerDown(const PointerEvent& event) override { Relay(PointerEventType::Down, event); }

 private:
  std::vector<std::unique_ptr<Entry>> entries_;
  std::vector<MethodCall> calls_;
};

// Calls a method of the nearest object at or above `from` that lists one of that name. Logs an error when
// there is none.
void CallMethodAbove(SceneObject& from, const std::string& method, const Json& argument = {});

}  // namespace Quorvel
