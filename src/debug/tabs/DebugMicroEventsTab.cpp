#include "debug/tabs/DebugMicroEventsTab.h"

#include "debug/segments/SegmentReport.h"
#include "meta/microevents/MicroEventsManager.h"
#include "player/Lookups.h"
#include "player/UserSettings.h"

namespace Quorvel {

COMPONENT(DebugMicroEventsTab, DebugMenuTab, FIELDS(infoTemplate_, infoParent_),
          METHODS(DeactivateAll, OnDoNotFilterMEChanged))
COMPONENT(DebugMicroEventInfo, BaseInfoItem)

MicroEventsManager& DebugQuests::Manager() { return MicroEventsManager::Instance(); }
MicroEventsSetting& DebugQuests::Saved() { return *Lookups::Settings().MicroEvents; }

const DebugMicroEventsTab::Items& DebugMicroEventsTab::Configured() const {
  return DebugQuests::Manager().ItemsSource();
}

void DebugMicroEventsTab::DeactivateAll() {
  DebugQuests::Saved().Reset();
  Refresh();
}

std::string DebugMicroEventInfo::ExtraInfo(const MicroEventSetting& setting) const {
  const MicroEvent& me = *item_;
  std::string info = "Config:\n";
  const auto add = [&](std::string_view name, const auto& value) { AddLine(info, name, value); };
  if (isInactiveVariant_) info += "- Has other variant activated\n";
  add("id", me.numericId);
  add("variant id", me.variantId);
  add("name", me.id);
  add("skin", me.Skin(setting));
  add("groups", ToJson(me.microEventGroups).Write());
  info += "Settings:\n";
  add("isActive", setting.IsActive(me));
  add("isAssigned", setting.IsAssigned());
  add("isAvailable", setting.IsAvailable());
  info += RunReport(me, setting);
  add("goal", me.goal && me.goal->goal ? fmt::format("{}: {} {}", NameOf(*me.goal->goal), me.goal->target,
                                                     me.GoalRewardBundleId(setting))
                                       : "None");
  add("showIcon", me.showIcon);
  add("showPopup", me.showPopup);
  if (!me.effects.empty()) info += "Effects:\n";
  for (const EffectConfig& effect : me.effects) {
    info += fmt::format("- {}: {} bundles:{} filter:{}\n", effect.effect ? NameOf(*effect.effect) : "",
                        effect.GetEffectValue(setting), ToJson(effect.bonusBundles).Write(),
                        effect.levelFilter ? NameOf(*effect.levelFilter) : "");
  }
  return info + PlayerReport(me.segmentationId) + FillSegmentations(me.segmentationId);
}

bool DebugMicroEventInfo::TakesRoomOnMap(const MicroEvent& me) const { return me.showIcon; }

void DebugMicroEventInfo::ShowPopup(MicroEventSetting& setting) const {
  if (item_->showPopup) DebugQuests::Manager().ShowMicroEvent({item_, &setting}, Placements::DebugMenu);
}

}  // namespace Quorvel
