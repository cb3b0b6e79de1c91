/*
 * Forces configured events on or off in the player's progress, where an event has no entry of its
 * own for certain: several can share one. ReassignSetting therefore picks the entry anew for each
 * Refresh and Deactivate, and IsThisEvent tells whether it holds this event or another. Activate
 * first empties the entry through Deactivate, then starts the event as a routine and closes the
 * menu.
 */
#include "debug/DebugQuorvelEventsTab.h"

#include "core/extension/DateTimeExtension.h"
#include "debug/DebugMenu.h"
#include "debug/SegmentReport.h"
#include "framework/DataFramework.h"
#include "meta/battlepass/BattlePassSetting.h"
#include "meta/boardgame/BoardGameSetting.h"
#include "meta/economy/spin/LuckyWheelSetting.h"
#include "meta/events/EventManager.h"
#include "player/Lookups.h"
#include "player/UserProgress.h"
#include "presentation/popups/PopupManager.h"

namespace Quorvel {
namespace {

EventManager& Manager() { return DataFramework::Instance()->EventManager(); }

}  // namespace

const DebugQuorvelEventsTab::Items& DebugQuorvelEventsTab::Configured() const {
  return Manager().ParsedQuorvelEvents().All();
}

void DebugQuorvelEventsTab::DeactivateAll() {
  // Rows can share an entry, so ending one event may change what another row has just shown. Hence
  // the refresh of all of them afterwards.
  for (const auto& row : Rows()) row->Deactivate();
  Refresh();
}

void DebugQuorvelEventInfo::Init(QuorvelEventPointer event) {
  event_ = std::move(event);
  ShowName(event_->id);
}

void DebugQuorvelEventInfo::ReassignSetting() {
  UserProgress& progress = Lookups::Progress();
  // Stays null if the progress has no entry for this type of event; the callers check for that.
  eventSetting_ = nullptr;
  if (event_->type == EventTypes::LuckyWheel) {
    // Wheels have an entry for each numeric id, while battle pass and board game have one for all
    // events of their type.
    eventSetting_ = &(*progress.LuckyWheels)[event_->numericId];
  } else if (event_->type == EventTypes::BattlePass) {
    eventSetting_ = &*progress.BattlePass;
  } else if (event_->type == EventTypes::BoardGame) {
    eventSetting_ = &*progress.BoardGame;
  } else {
    std::vector<EventSetting*> settings = progress.Events();
    std::erase_if(settings, [&](const EventSetting* one) { return event_->type != one->EventType(); });
    // Prefers the entry that holds this event, then a free one, then the first. With A in the
    // first and the second free, event C gets the second; with A and B in them it gets the first,
    // and Activate ends A to make room.
    const auto own = std::ranges::find_if(settings, [&](auto* one) { return one->Id.Value() == event_->id; });
    const auto free = std::ranges::find_if(settings, [](auto* one) { return !one->IsAssigned(); });
    if (!settings.empty())
      eventSetting_ = own != settings.end() ? *own : free != settings.end() ? *free : settings.front();
  }
}

bool DebugQuorvelEventInfo::IsThisEvent() const {
  // Needs an entry, so Refresh asks for it before it calls this.
  const auto current = Manager().GetCurrentEvent<QuorvelEvent>(*eventSetting_);
  return current && current->id == event_->id && current->numericId == event_->numericId;
}

void DebugQuorvelEventInfo::Refresh() {
  ReassignSetting();
  // An active entry isn't enough, as it may be running another event of the same type.
  const bool isRunning = eventSetting_ && eventSetting_->IsConfigurableActive.Value() && IsThisEvent();
  ShowState(event_->FitsSegmentation(true), isRunning, ExtraInfo());
}

std::string DebugQuorvelEventInfo::ExtraInfo() const {
  const EventSetting* setting = eventSetting_;
  // Without an entry the start counts as 0, which is shown as "Not started" below.
  const std::int64_t started = setting ? setting->StartedTimestamp.Value() : 0;
  const auto cooldown = setting ? setting->CooldownUntilDateTime() : std::nullopt;
  std::string info = "Config:\n";
  const auto add = [&](std::string_view name, const auto& value) {
    info += fmt::format("- {}: {}\n", name, value);
  };
  add("id", event_->numericId);
  add("name", event_->id);
  add("type", event_->type ? NameOf(*event_->type) : "");
  add("startCron", event_->start ? event_->start->startCron : "");
  add("endCron", event_->end ? event_->end->endCron : "");
  info += "Settings:\n";
  add("isActive", setting && setting->IsConfigurableActive.Value());
  add("isAssigned", setting && setting->IsAssigned());
  add("startTimestamp", DateText(event_->GetStartTimestamp()));
  add("endTimestamp", DateText(event_->GetEndTimestamp()));
  add("startedTimestamp", started > 0 ? DateText(started) : "Not started");
  add("expectedEndTimestamp", setting ? DateText(setting->GetEndTimestamp(*event_, false)) : "");
  add("cooldownUntil", cooldown ? Extension::ToAnalyticsDateString(*cooldown) : "Not on cooldown");
  return info + FillSegmentations(event_->segmentationId);
}

void DebugQuorvelEventInfo::Deactivate() {
  ReassignSetting();
  // Ends whatever the entry holds, which is what lets Activate use it to make room.
  if (eventSetting_) Manager().DisableEvent(Placements::DebugMenu, "DebugMenu", *eventSetting_, event_.get());
  Refresh();
}

void DebugQuorvelEventInfo::Activate() {
  // Both checks come before Deactivate, so an event that can't start leaves the running one alone.
  if (!event_->IsValid()) return Log::Error("Event {} is not valid", event_->id);
  if (!event_->HasValidBundles(0)) return Log::Error("Event {} has not valid bundle goods", event_->id);
  Deactivate();
  // Deactivate has just picked the entry again, so this is the current one.
  if (!eventSetting_) return;
  // Runs on the popup manager and not on this row, whose menu is closed right below while the
  // routine may still be under way.
  PopupManager::Instance().StartRoutine(
      Manager().ActivateEvent(*eventSetting_, event_, Placements::DebugMenu, "DebugMenu", true));
  Refresh();
  DebugMenu::CloseAbove(*this);
}

COMPONENT(DebugQuorvelEventsTab, DebugMenuTab, FIELDS(infoTemplate_, infoParent_),
          METHODS(DeactivateAll, OnDoNotFilterOffersChanged))
COMPONENT(DebugQuorvelEventInfo, BaseInfoItem)

}  // namespace Quorvel
