#pragma once

#include "engine/scene/Component.h"
#include "ui/map/IOnMap.h"
#include "ui/map/MapRecords.h"

namespace Quorvel {

// What the map's button shows of the pass that runs.
class BattlePassAnswers : public Component, public IOnMap<BattlePassOnMap> {
  COMPONENT_BODY(BattlePassAnswers)
 public:
  std::optional<BattlePassOnMap> Now() const override;
  MapPopup Popup() override;

 private:
  Service<IOnMap> service_{*this};
};

}  // namespace Quorvel
