/*
 * Lists the configured micro events as rows and forces them on or off in the player's saved
 * settings. Refresh makes the rows anew only when the configuration has been replaced, and
 * otherwise lets the existing ones read their settings again. A row starts its own event but
 * leaves ending to the tab, because making room can end the event of another row, which the tab
 * finds by key and refreshes.
 */
#include "debug/DebugMicroEventsTab.h"

#include "debug/DebugMenu.h"
#include "debug/SegmentReport.h"
#include "debug/TriggerItemReport.h"
#include "meta/microevents/MicroEventsManager.h"
#include "player/Lookups.h"
#include "player/UserDataBehaviour.h"
#include "player/UserSettings.h"

namespace Quorvel {
namespace {

MicroEventsSetting& Saved() { return *Lookups::UserData().Settings().MicroEvents; }
const auto& Configured() { return MicroEventsManager::Instance().ItemsSource(); }

}  // namespace

void DebugMicroEventsTab::Refresh() {
  // Compares the pointers and not the contents. configuration_ starts empty, so the first refresh
  // with a configuration makes the rows too.
  if (configuration_ != Lookups::Configuration()) MakeRows();
  for (const auto& [key, row] : generatedMicroEvents_) row->Refresh();
}

void DebugMicroEventsTab::MakeRows() {
  // The objects go before the map is cleared, since its handles are what leads to them.
  for (const auto& [key, row] : generatedMicroEvents_) row->Object().Destroy();
  generatedMicroEvents_.clear();
  configuration_ = Lookups::Configuration();
  for (const auto& me : Configured()) {
    auto* row = debugMeInfoTemplate_->Instantiate(meInfoParent_.Get()).Get<DebugMicroEventInfo>();
    row->Init(me, *this);
    generatedMicroEvents_[me->Key()] = row;
  }
}

void DebugMicroEventsTab::Deactivate(const MicroEvent& me) {
  // Reset comes first, so EndItems already works with the changed setting.
  Saved().Item(me).Reset();
  MicroEventsManager::Instance().EndItems();  // and lets go of its pictures
  // The event may have no row, as when the rows were made from another configuration.
  if (const auto row = generatedMicroEvents_.find(me.Key()); row != generatedMicroEvents_.end())
    row->second->Refresh();
}

void DebugMicroEventsTab::DeactivateAll() {
  Saved().Reset();
  Refresh();
}

void DebugMicroEventsTab::Close() {
  if (Menu()) Menu()->CloseDebugMenu();
}

void DebugMicroEventInfo::Init(std::shared_ptr<const MicroEvent> me, DebugMicroEventsTab& tab) {
  tab_ = &tab;
  me_ = std::move(me);
  // Worked out once for each row: Refresh reuses isInactiveVariant_, and the name keeps its mark
  // until the rows are made anew.
  const Variants variants = VariantsOf(Configured(), *me_, Saved());
  isInactiveVariant_ = variants.HadOther;
  // The mark tells variants apart, so an event without others goes unmarked even if it was
  // activated before.
  const bool isChosen = variants.HasOthers && Saved().Has(*me_) && Saved().Item(*me_).ActivatedBefore();
  ShowName(fmt::format("{} {}{}", me_->Key(), me_->id, isChosen ? "\tActivated" : ""));
}

void DebugMicroEventInfo::Refresh() {
  const MicroEventSetting& setting = Saved().Item(*me_);
  // A variant is shown as not fitting once the player has had another one, whatever its
  // segmentation says.
  ShowState(!isInactiveVariant_ && me_->FitsSegmentation(true), setting.IsActive(*me_), ExtraInfo(setting));
}

std::string DebugMicroEventInfo::ExtraInfo(const MicroEventSetting& setting) const {
  std::string info = "Config:\n";
  const auto add = [&](std::string_view name, const auto& value) {
    info += fmt::format("- {}: {}\n", name, value);
  };
  if (isInactiveVariant_) info += "- Has other variant activated\n";
  add("id", me_->numericId);
  add("variant id", me_->variantId);
  add("name", me_->id);
  add("skin", me_->Skin(setting));
  add("groups", ToJson(me_->microEventGroups).Write());
  info += "Settings:\n";
  add("isActive", setting.IsActive(*me_));
  add("isAssigned", setting.IsAssigned());
  add("isAvailable", setting.IsAvailable());
  info += RunReport(*me_, setting);
  // The goal is optional at two levels, and both must be there before its name, target and reward
  // are read; otherwise the line says None.
  add("goal", me_->goal && me_->goal->goal ? fmt::format("{}: {} {}", NameOf(*me_->goal->goal),
                                                         me_->goal->target, me_->GoalRewardBundleId(setting))
                                           : "None");
  add("showIcon", me_->showIcon);
  add("showPopup", me_->showPopup);
  if (!me_->effects.empty()) info += "Effects:\n";
  for (const EffectConfig& effect : me_->effects) {
    info += fmt::format("- {}: {} bundles:{} filter:{}\n", effect.effect ? NameOf(*effect.effect) : "",
                        effect.GetEffectValue(setting), ToJson(effect.bonusBundles).Write(),
                        NameOf(effect.levelFilter));
  }
  return info + FillSegmentations(me_->segmentationId);
}

// Two quests have a button there: of those that run the second one goes.
void DebugMicroEventInfo::MakeRoomOnMap() {
  // An event without an icon takes no place on the map, so nothing has to end for it.
  if (!me_->showIcon) return;
  // A copy, as the next line removes the events without an icon and the manager's list must keep
  // them.
  std::vector<std::shared_ptr<const MicroEvent>> onMap = Configured();
  std::erase_if(onMap, [](const auto& me) { return !me->showIcon; });
  if (const auto other = SecondThatRuns(onMap, *me_, Saved())) tab_->Deactivate(*other);
}

void DebugMicroEventInfo::Deactivate() { tab_->Deactivate(*me_); }

void DebugMicroEventInfo::Activate() {
  // Leaves before anything is changed, so an invalid event doesn't cost another one its place.
  if (!me_->IsValid()) return Log::Error("MicroEvent {} is not valid", me_->id);
  MakeRoomOnMap();
  MicroEventSetting& setting = Saved().Item(*me_);
  // The steps build on each other: assigned, then available, then active. The first two are
  // skipped where the player has them already, which keeps an existing assignment.
  if (!setting.IsAssigned()) setting.Assign(*me_);
  if (!setting.IsAvailable()) setting.MakeAvailable(*me_);
  GiveDuration(*me_);
  setting.Activate(*me_, Placements::DebugMenu, "Forced");
  setting.UpdateConfigurable(*me_);
  if (me_->showPopup) MicroEventsManager::Instance().ShowMicroEvent({me_, &setting}, Placements::DebugMenu);
  // The row is brought up to date before the menu closes over it.
  Refresh();
  tab_->Close();
}

COMPONENT(DebugMicroEventsTab, DebugMenuTab, FIELDS(debugMeInfoTemplate_, meInfoParent_),
          METHODS(DeactivateAll, OnDoNotFilterMEChanged))
COMPONENT(DebugMicroEventInfo, BaseInfoItem)

}  // namespace Quorvel
