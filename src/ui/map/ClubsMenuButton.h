#pragma once

#include "ui/map/FreezableContainer.h"
#include "ui/map/MapRecords.h"

namespace Quorvel {

class Indicator;

// The player's club, with what is new there.
class ClubsMenuButton : public FeatureContainer<ClubsOnMap> {
  COMPONENT_BODY(ClubsMenuButton)
 protected:
  void OnWake() override { ListenTo(*clubsButton_); }
  void Fill(const ClubsOnMap& clubs) override;

 private:
  Handle<UiButton> clubsButton_;
  Handle<Indicator> messagesIndicator_;
};

}  // namespace Quorvel
