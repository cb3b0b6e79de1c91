#pragma once

#include "debug/tabs/DebugItemsTab.h"
#include "meta/events/QuorvelEvent.h"

namespace Quorvel {

class EventSetting;

class DebugQuorvelEventInfo : public BaseInfoItem {
  COMPONENT_BODY(DebugQuorvelEventInfo)
 public:
  void Init(QuorvelEventPointer event);
  void Refresh();
  void Activate() override;
  void Deactivate() override;

 private:
  void ReassignSetting();
  bool IsThisEvent() const;
  std::string ExtraInfo() const;

  QuorvelEventPointer event_;
  EventSetting* eventSetting_ = nullptr;  // found anew at each use; none for a kind that players don't get
};

// Every timed event that is configured, to start and to end.
class DebugQuorvelEventsTab : public DebugItemsTab<DebugQuorvelEventInfo, QuorvelEvent> {
  COMPONENT_BODY(DebugQuorvelEventsTab)
 public:
  inline static bool DoNotFilterEvents = false;  // for whoever wants to ask

  void DeactivateAll();
  void OnDoNotFilterOffersChanged(bool value) { DoNotFilterEvents = value; }

 protected:
  const Items& Configured() const override;
};

}  // namespace Quorvel
