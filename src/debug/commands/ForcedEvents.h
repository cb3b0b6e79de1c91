#pragma once

#include "core/types/EventTypes.h"
#include "meta/events/QuorvelEvent.h"

namespace Quorvel {

class EventSetting;

// Timed events by hand, whatever their conditions say.
namespace ForcedEvents {

// Where the player's state of the event is, or would be. None for a kind that nobody saves.
EventSetting* SettingOf(const QuorvelEvent& event);
void End(const QuorvelEvent& event);           // and whatever else stands in its place
bool Start(const QuorvelEventPointer& event);  // anew; a broken one is logged and doesn't start

// The first configured one of a kind that players don't get. One that ran when the program ended goes on.
void StartHidden(EventTypes type);

}  // namespace ForcedEvents
}  // namespace Quorvel
