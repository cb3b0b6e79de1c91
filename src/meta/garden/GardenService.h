#pragma once

#include "engine/scene/Component.h"
#include "ui/map/IOnMap.h"
#include "ui/map/MapRecords.h"

namespace Quorvel {

struct LocalNotification;

// The garden for the rest of the game: its button on the map, what reminds a player who has left, and its
// reports.
class GardenService : public Component, public IOnMap<GardenOnMap> {
  COMPONENT_BODY(GardenService)
 public:
  std::optional<GardenOnMap> Now() const override;
  MapPopup Popup() override;

 protected:
  void OnWake() override;
  void OnDestroyed() override;

 private:
  Service<IOnMap> onMap_{*this};
};

namespace Garden {
std::vector<LocalNotification> RefillRewardNotificationGenerateFunc();
void FireGardenAnalytics();  // when it can be harvested
}  // namespace Garden

}  // namespace Quorvel
