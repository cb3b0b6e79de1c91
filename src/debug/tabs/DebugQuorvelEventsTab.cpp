#include "debug/tabs/DebugQuorvelEventsTab.h"

#include "core/extension/DateTimeExtension.h"
#include "debug/commands/ForcedEvents.h"
#include "debug/DebugMenu.h"
#include "debug/segments/SegmentReport.h"
#include "framework/DataFramework.h"
#include "meta/events/EventManager.h"
#include "meta/events/EventSetting.h"

namespace Quorvel {

COMPONENT(DebugQuorvelEventsTab, DebugMenuTab, FIELDS(infoTemplate_, infoParent_),
          METHODS(DeactivateAll, OnDoNotFilterOffersChanged))
COMPONENT(DebugQuorvelEventInfo, BaseInfoItem)

namespace {

EventManager& Manager() { return DataFramework::Instance()->EventManager(); }

}  // namespace

const DebugQuorvelEventsTab::Items& DebugQuorvelEventsTab::Configured() const {
  return Manager().ParsedQuorvelEvents().All();
}

void DebugQuorvelEventsTab::DeactivateAll() {
  for (const auto& row : Rows()) row->Deactivate();
  Refresh();
}

void DebugQuorvelEventInfo::Init(QuorvelEventPointer event) {
  event_ = std::move(event);
  Object().SetName(event_->id);  // by which scripts find it
  ShowName(event_->id);
}

void DebugQuorvelEventInfo::ReassignSetting() { eventSetting_ = ForcedEvents::SettingOf(*event_); }

bool DebugQuorvelEventInfo::IsThisEvent() const {
  const auto current = Manager().GetCurrentEvent<QuorvelEvent>(*eventSetting_);
  return current && current->id == event_->id && current->numericId == event_->numericId;
}

void DebugQuorvelEventInfo::Refresh() {
  ReassignSetting();
  const bool isRunning = eventSetting_ && eventSetting_->IsConfigurableActive.Value() && IsThisEvent();
  ShowState(event_->FitsSegmentation(true), isRunning, ExtraInfo());
}

std::string DebugQuorvelEventInfo::ExtraInfo() const {
  const EventSetting* setting = eventSetting_;
  const std::int64_t started = setting ? setting->StartedTimestamp.Value() : 0;
  const auto cooldown = setting ? setting->CooldownUntilDateTime() : std::nullopt;
  std::string info = "Config:\n";
  const auto add = [&](std::string_view name, const auto& value) { AddLine(info, name, value); };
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
  return info + PlayerReport(event_->segmentationId) + FillSegmentations(event_->segmentationId);
}

void DebugQuorvelEventInfo::Deactivate() {
  ForcedEvents::End(*event_);
  Refresh();
}

void DebugQuorvelEventInfo::Activate() {
  if (!ForcedEvents::Start(event_)) return;
  Refresh();
  DebugMenu::CloseAbove(*this);
}

}  // namespace Quorvel
