#include "meta/events/ParsedQuorvelEvents.h"

#include "base/Records.h"
#include "core/Logger.h"
#include "framework/config/GameConfiguration.h"
#include "meta/events/EventKinds.h"
#include "meta/events/EventSetting.h"

namespace Quorvel {

void ParsedQuorvelEvents::Parse(const GameConfigurationWrapper& configuration) {
  if (configuration.isBuiltIn) return;
  if (!configuration.events.IsNull() && !configuration.events.IsList())
    return Logger::Log(LogCode::ConfigurationLoadError, "events: expected a list");
  areKnown_ = configuration.events.IsList();
  events_ = added_;
  unclear_.clear();
  for (const Json& entry : configuration.events.Items()) {
    const auto type = FromJson<std::optional<EventTypes>>(entry["type"]);
    const EventKind* kind = FindEventKind(type);
    if (type && !(kind && kind->IsForPlayers)) continue;
    QuorvelEventPointer event = kind ? kind->Read(entry) : nullptr;
    const bool isEvent = event && !event->id.empty();
    if (!isEvent || !entry.Find("numericId")) unclear_.push_back(entry);
    if (isEvent) events_.push_back(std::move(event));
  }
  for (const QuorvelEventPointer& event : events_) event->OnParsed(configuration);
}

void ParsedQuorvelEvents::Add(QuorvelEventPointer event) {
  events_.insert(events_.begin() + std::ssize(added_), event);
  added_.push_back(std::move(event));
}

bool ParsedQuorvelEvents::IsGone(const EventSetting& setting) const {
  const auto mayBeHis = [&](const Json& entry) {
    const std::string& id = entry["id"].Text();
    return id.empty() ? entry["numericId"] == setting.NumericId.Value() : id == setting.Id.Value();
  };
  return areKnown_ && !GetCurrentEvent(setting) && std::ranges::none_of(unclear_, mayBeHis);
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
