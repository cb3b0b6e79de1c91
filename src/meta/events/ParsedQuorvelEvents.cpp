#include "meta/events/ParsedQuorvelEvents.h"

#include "base/Records.h"
#include "framework/config/GameConfiguration.h"
#include "meta/events/EventKinds.h"
#include "meta/events/EventSetting.h"

namespace Quorvel {

void ParsedQuorvelEvents::Parse(const GameConfigurationWrapper& configuration) {
  if (configuration.isBuiltIn) return;
  areKnown_ = true;
  events_ = added_;
  for (const Json& entry : configuration.events.Items()) {
    const EventKind* kind = FindEventKind(FromJson<std::optional<EventTypes>>(entry["type"]));
    if (!kind || !kind->IsForPlayers) continue;
    if (QuorvelEventPointer event = kind->Read(entry)) events_.push_back(std::move(event));
  }
  for (const QuorvelEventPointer& event : events_) event->OnParsed(configuration);
}

void ParsedQuorvelEvents::Add(QuorvelEventPointer event) {
  events_.insert(events_.begin() + std::ssize(added_), event);
  added_.push_back(std::move(event));
}

bool ParsedQuorvelEvents::IsOf(const QuorvelEvent& event, const EventSetting& setting) {
  return event.type == setting.EventType() && event.numericId == setting.NumericId.Value() &&
         event.id == setting.Id.Value();
}

bool IsEventActive(const EventSetting& setting) {
  const ParsedQuorvelEvents* events = Service<ParsedQuorvelEvents>::Get();
  return setting.IsConfigurableActive.Value() && events && events->GetCurrentEvent(setting);
}

}  // namespace Quorvel
