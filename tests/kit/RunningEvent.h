#pragma once

#include "framework/config/GameConfiguration.h"
#include "framework/DataFramework.h"
#include "meta/events/EventKinds.h"
#include "meta/events/EventManager.h"
#include "player/Lookups.h"

namespace Quorvel {

// Begins the event of that type that the game comes with, also one that players don't get. All services have
// started, and the configuration still has its events.
template <class Event, class State>
std::shared_ptr<const Event> BeginEvent(EventTypes type, State& state) {
  std::shared_ptr<const Event> event;
  for (const Json& entry : Lookups::Configuration()->events.Items()) {
    if (entry["type"].Text() == NameOf(type))
      event = std::dynamic_pointer_cast<const Event>(FindEventKind(type)->Read(entry));
  }
  DataFramework::Instance()->EventManager().AddEvent(event);
  state.Assign(*event);
  state.Activate(*event, Placements::None, "Test");
  return event;
}

}  // namespace Quorvel
