#pragma once

#include "debug/BaseInfoItem.h"
#include "debug/DebugMenuTab.h"
#include "engine/template/Template.h"

namespace Quorvel {

class DebugMicroEventInfo;
class GameConfigurationWrapper;
class MicroEvent;
class MicroEventSetting;

// Every quest that is configured, to start and to end.
class DebugMicroEventsTab : public DebugMenuTab {
  COMPONENT_BODY(DebugMicroEventsTab)
 public:
  inline static bool DoNotFilterME = false;  // for whoever wants to ask

  void Refresh() override;
  void Deactivate(const MicroEvent& me);  // as if the player had never had it
  void DeactivateAll();
  void OnDoNotFilterMEChanged(bool value) { DoNotFilterME = value; }
  void Close();

 private:
  void MakeRows();

  TemplateRef debugMeInfoTemplate_;
  Handle<SceneObject> meInfoParent_;
  std::map<std::string, Handle<DebugMicroEventInfo>> generatedMicroEvents_;  // by key
  std::shared_ptr<GameConfigurationWrapper> configuration_;                  // that the rows show
};

class DebugMicroEventInfo : public BaseInfoItem {
  COMPONENT_BODY(DebugMicroEventInfo)
 public:
  void Init(std::shared_ptr<const MicroEvent> me, DebugMicroEventsTab& tab);
  void Refresh();
  void Activate() override;  // for as long as it is configured to run, else for five minutes
  void Deactivate() override;

 private:
  std::string ExtraInfo(const MicroEventSetting& setting) const;
  void MakeRoomOnMap();

  Handle<DebugMicroEventsTab> tab_;
  std::shared_ptr<const MicroEvent> me_;
  bool isInactiveVariant_ = false;  // the player has had another one
};

}  // namespace Quorvel
