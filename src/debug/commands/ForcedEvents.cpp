/*
 * Starts and ends timed events from the debug menu. SettingOf finds the saved state that belongs
 * to an event, and both End and Start work on what it returns. StartHidden picks the event itself:
 * one that the manager has already parsed, else the first configured one of the kind.
 */
#include "debug/commands/ForcedEvents.h"

#include "framework/config/GameConfiguration.h"
#include "framework/DataFramework.h"
#include "meta/battlepass/BattlePassSetting.h"
#include "meta/boardgame/BoardGameSetting.h"
#include "meta/events/EventKinds.h"
#include "meta/events/EventManager.h"
#include "meta/wheel/LuckyWheel.h"
#include "meta/wheel/LuckyWheelSetting.h"
#include "player/Lookups.h"
#include "player/UserProgress.h"
#include "presentation/popups/PopupManager.h"

namespace Quorvel::ForcedEvents {
namespace {

EventManager& Manager() { return DataFramework::Instance()->EventManager(); }

// Lucky wheels have a reader of their own; other kinds are searched by type name in the configured
// events. The result is null when nothing matches or the kind is unknown.
QuorvelEventPointer ReadConfigured(EventTypes type) {
  if (type == EventTypes::LuckyWheel) {
    const auto wheels = ConfiguredWheels(*Lookups::Configuration());
    return wheels.empty() ? nullptr : wheels.front();
  }
  const EventKind* kind = FindEventKind(type);
  for (const Json& entry : Lookups::Configuration()->events.Items()) {
    if (kind && entry["type"] == NameOf(type)) return kind->Read(entry);
  }
  return nullptr;
}

}  // namespace

EventSetting* SettingOf(const QuorvelEvent& event) {
  UserProgress& progress = Lookups::Progress();
  if (event.type == EventTypes::LuckyWheel) return &(*progress.LuckyWheels)[event.numericId];
  if (event.type == EventTypes::BattlePass) return &*progress.BattlePass;
  if (event.type == EventTypes::BoardGame) return &*progress.BoardGame;
  std::vector<EventSetting*> settings = progress.Events();
  // Leaves the states of the event's kind. Among them the one with its id wins, then the first
  // unassigned one, then simply the first. With states for A, B and a free one, B gets the second
  // and a new C the third; were none free, C would get A's.
  std::erase_if(settings, [&](const EventSetting* one) { return event.type != one->EventType(); });
  const auto own = std::ranges::find_if(settings, [&](auto* one) { return one->Id.Value() == event.id; });
  const auto free = std::ranges::find_if(settings, [](auto* one) { return !one->IsAssigned(); });
  if (settings.empty()) return nullptr;
  return own != settings.end() ? *own : free != settings.end() ? *free : settings.front();
}

void End(const QuorvelEvent& event) {
  if (EventSetting* setting = SettingOf(event))
    Manager().DisableEvent(Placements::DebugMenu, "DebugMenu", *setting, &event);
}

bool Start(const QuorvelEventPointer& event) {
  if (!event->IsValid()) {
    Log::Error("Event {} is not valid", event->id);
    return false;
  }
  if (!event->HasValidBundles(0)) {
    Log::Error("Event {} has not valid bundle goods", event->id);
    return false;
  }
  EventSetting* setting = SettingOf(*event);
  if (!setting) return false;
  // Clears the state before it is used anew, as it may hold this event or another. It comes after
  // the checks, so a broken event doesn't end a running one.
  End(*event);
  // The activation is a routine that runs on the popup manager, so true means that it was started,
  // not that it is done.
  PopupManager::Instance().StartRoutine(
      Manager().ActivateEvent(*setting, event, Placements::DebugMenu, "DebugMenu", true));
  return true;
}

void StartHidden(EventTypes type) {
  const auto isOfKind = [type](const QuorvelEvent& event) { return event.type == type; };
  if (const auto offered = Manager().ParsedQuorvelEvents().GetEvent(isOfKind)) {
    Start(offered);
  } else if (const auto event = ReadConfigured(type)) {
    // An offered event above is restarted even while it runs. This one is added first and started
    // only if its saved state isn't active, because Start would end it.
    Manager().AddEvent(event);
    if (!IsEventActive(*SettingOf(*event))) Start(event);
  } else {
    Log::Warning("No {} is configured", NameOf(type));
  }
}

}  // namespace Quorvel::ForcedEvents
