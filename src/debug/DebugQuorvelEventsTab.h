#pragma once

#include "debug/BaseInfoItem.h"
#include "debug/DebugMenuTab.h"
#include "engine/template/Template.h"
#include "meta/events/QuorvelEvent.h"

namespace Quorvel {

class DebugQuorvelEventInfo;
class EventSetting;

// Every timed event that is configured, to start and to end.
class DebugQuorvelEventsTab : public DebugMenuTab {
  COMPONENT_BODY(DebugQuorvelEventsTab)
 public:
  inline static bool DoNotFilterEvents = false;  // for whoever wants to ask

  void Refresh() override;
  void DeactivateAll();
  void OnDoNotFilterOffersChanged(bool value) { DoNotFilterEvents = value; }
  void Close();

 private:
  void MakeRows();

  TemplateRef debugEventInfoTemplate_;
  Handle<SceneObject> eventInfoParent_;
  std::vector<Handle<DebugQuorvelEventInfo>> generatedEvents_;
  std::vector<QuorvelEventPointer> events_;  // of the rows; the next configuration brings others
};

class DebugQuorvelEventInfo : public BaseInfoItem {
  COMPONENT_BODY(DebugQuorvelEventInfo)
 public:
  void Init(QuorvelEventPointer event, DebugQuorvelEventsTab& tab);
  void Refresh();
  void Activate() override;
  void Deactivate() override;

 private:
  void ReassignSetting();
  bool IsThisEvent() const;
  std::string ExtraInfo() const;

  Handle<DebugQuorvelEventsTab> tab_;
  QuorvelEventPointer event_;
  EventSetting* eventSetting_ = nullptr;  // found anew at each use; none for a kind that players don't get
};

}  // namespace Quorvel
