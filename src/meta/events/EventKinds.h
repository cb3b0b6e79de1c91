#pragma once

#include <span>

#include "base/Json.h"
#include "meta/events/QuorvelEvent.h"

namespace Quorvel {

class EventSetting;
class UserProgress;

// A kind of live events: EventKinds.cpp has one row for each.
struct EventKind {
  EventTypes Type;
  QuorvelEventPointer (*Read)(const Json& entry);  // none, and logged, when it can't be read
  EventSetting& (*SettingOf)(UserProgress& progress);
  // Whether the configuration brings it to players. The others only start by hand (EventManager::AddEvent).
  bool IsForPlayers;
};

// In the order in which their events start.
std::span<const EventKind> EventKinds();
const EventKind* FindEventKind(std::optional<EventTypes> type);

}  // namespace Quorvel
