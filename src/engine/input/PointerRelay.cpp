/*
 * Delivers a pointer event in two ways: first to the methods named in calls_, then to the handlers
 * in entries_. InputSystem asks Takes before it calls Relay, so both must look at the same two
 * lists. Named methods are searched for from the relay's object upwards.
 */
#include "engine/input/PointerRelay.h"

#include "base/Contains.h"
#include "engine/Engine.h"

namespace Quorvel {

ENUM(PointerEventType, Down, Up, Click, Enter, Exit, PotentialDrag, BeginDrag, Drag, EndDrag, Wheel)
RECORD(PointerRelay::MethodCall, (On, As("on")), (Method, As("method")))
COMPONENT(PointerRelay, Component, FIELDS((calls_, As("calls"))))

PointerRelay::Entry& PointerRelay::AddEntry(PointerEventType on) {
  entries_.push_back(std::make_unique<Entry>());
  entries_.back()->On = on;
  return *entries_.back();
}

PointerRelay::Entry* PointerRelay::FindEntry(PointerEventType on) const {
  const auto found = std::ranges::find(entries_, on, [](const auto& entry) { return entry->On; });
  return found == entries_.end() ? nullptr : found->get();
}

bool PointerRelay::Takes(PointerEventType type) const {
  using enum PointerEventType;
  // An entry for EndDrag alone also makes this take Drag, or the object would not be chosen as
  // Dragged and would miss the end.
  const auto hears = [this](PointerEventType one) {
    return FindEntry(one) || Contains(calls_, one, &MethodCall::On);
  };
  // Only who is dragged hears how a drag begins and ends.
  return hears(type) || (type == Drag && (hears(BeginDrag) || hears(EndDrag)));
}

void PointerRelay::Relay(PointerEventType type, const PointerEvent& event) {
  for (const MethodCall& call : std::vector(calls_)) {
    if (call.On == type) CallMethodAbove(Object(), call.Method);
  }
  // By index: a handler may add entries.
  for (std::size_t i = 0; i < entries_.size(); ++i) {
    if (entries_[i]->On == type) entries_[i]->Handlers.Raise(event);
  }
}

// The search stops at the first component that lists the method. The argument is passed on only if
// the method takes one; otherwise it gets an empty Json.
void CallMethodAbove(SceneObject& from, const std::string& method, const Json& argument) {
  for (SceneObject* at = &from; at; at = at->Parent()) {
    for (const auto& component : at->Components()) {
      void* part = component->Self();
      const MethodInfo* found = component->Class().FindMethod(method, part);
      if (!found) continue;
      Guarded(fmt::format("{} of {}", method, component->Class().Name),
              [&] { found->Call(part, found->Argument ? argument : Json()); });
      return;
    }
  }
  Log::Error("{}: no object above has a method \"{}\"", from.Path(), method);
}

}  // namespace Quorvel
