#pragma once

#include "debug/tabs/DebugItemsTab.h"
#include "debug/tabs/DebugTriggerInfo.h"

namespace Quorvel {

class MicroEvent;
class MicroEventSetting;
class MicroEventsManager;
class MicroEventsSetting;

struct DebugQuests {
  using Item = MicroEvent;
  using State = MicroEventSetting;
  static constexpr const char* Name = "MicroEvent";
  static MicroEventsManager& Manager();
  static MicroEventsSetting& Saved();
};

class DebugMicroEventInfo : public DebugTriggerInfo<DebugQuests> {
  COMPONENT_BODY(DebugMicroEventInfo)
 protected:
  std::string ExtraInfo(const MicroEventSetting& setting) const override;
  void ShowPopup(MicroEventSetting& setting) const override;
  bool TakesRoomOnMap(const MicroEvent& me) const override;
};

// Every quest that is configured, to start and to end.
class DebugMicroEventsTab : public DebugItemsTab<DebugMicroEventInfo, MicroEvent> {
  COMPONENT_BODY(DebugMicroEventsTab)
 public:
  inline static bool DoNotFilterME = false;  // for whoever wants to ask

  void DeactivateAll();
  void OnDoNotFilterMEChanged(bool value) { DoNotFilterME = value; }

 protected:
  const Items& Configured() const override;
};

}  // namespace Quorvel
