#pragma once

#include "meta/missions/IDailyMissions.h"
#include "ui/map/IOnMap.h"
#include "ui/map/MapRecords.h"

namespace Quorvel {

// What the missions' button on the map shows, and what a new day does to them.
class MissionAnswers : public Component, public IOnMap<MissionsOnMap>, public IDailyMissions {
  COMPONENT_BODY(MissionAnswers)
 public:
  std::optional<MissionsOnMap> Now() const override;
  MapPopup Popup() override;
  void NextDayHasCome() override;
  CommandDelegate ShowMissions(bool isWithinDailyPopup) override;

 private:
  Service<IOnMap> onMap_{*this};
  Service<IDailyMissions> daily_{*this};
};

}  // namespace Quorvel
