#pragma once

#include "engine/scene/Component.h"
#include "ui/map/IOnMap.h"
#include "ui/map/MapRecords.h"

namespace Quorvel {

// What the missions' button on the map shows.
class MissionAnswers : public Component, public IOnMap<MissionsOnMap> {
  COMPONENT_BODY(MissionAnswers)
 public:
  std::optional<MissionsOnMap> Now() const override;
  MapPopup Popup() override;

 private:
  Service<IOnMap> onMap_{*this};
};

}  // namespace Quorvel
